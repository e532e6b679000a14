// npm run build: the app in dist/, ready for a tablet's container, the desktop shell or any web server.
import { cpSync, rmSync } from 'node:fs'
import path from 'node:path'
import { build, installPackages, root } from './prepare.mjs'

await installPackages()
// The deployment's settings may stand in .env files, too.
const { loadEnv } = await import('vite')
Object.assign(process.env, loadEnv('production', root))
const dist = path.join(root, 'dist')
rmSync(dist, { recursive: true, force: true })
// Without a filter, Node on Windows dies here in a folder with a Chinese name, and says nothing.
cpSync(await build(), dist, { recursive: true, filter: () => true })
