// npm run e2e -- name: the browser tests alone, on the app as it stands.
import { build, findChromium, forgetResults, installAll, RESULTS, tool } from './prepare.mjs'

await installAll()
const env = { ...process.env, DIST: await build(), RESULTS, CHROMIUM: await findChromium() }
await tool('playwright', ['test', ...process.argv.slice(2)], { env }).then(forgetResults, () => process.exit(1))
