// npm start: everything that is missing, then the built app with its sandbox.
import { build, installPackages } from './prepare.mjs'

await installPackages()
process.env.DIST = await build()
const { register } = await import('tsx/esm/api')
register()
await import('../sandbox/main.ts')
