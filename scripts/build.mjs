// npm run build: the app in dist/, ready for a tablet's container, the desktop shell or any web server.
import { cp, rm } from 'node:fs/promises'
import path from 'node:path'
import { build, installPackages, root } from './prepare.mjs'

await installPackages()
// The deployment's settings may stand in .env files, too.
const { loadEnv } = await import('vite')
Object.assign(process.env, loadEnv('production', root))
const dist = path.join(root, 'dist')
// Not rmSync and cpSync: in a folder with a Chinese name some Nodes on Windows leave the old build, or die without a word.
await rm(dist, { recursive: true, force: true })
await cp(await build(), dist, { recursive: true })
