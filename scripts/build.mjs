// npm run build: the app in dist/, ready for a tablet's container, the desktop shell or any web server.
import { build, installPackages } from './prepare.mjs'

await installPackages()
await build()
