// npm test: everything that must hold before a change lands. Several runs can go on side by side.
import { spawn } from 'node:child_process'
import { build, findChromium, forgetResults, installAll, RESULTS, root, scriptOf } from './prepare.mjs'

await installAll()

/** Runs a tool quietly and shows what it said once it has ended. */
const check = (name, command, args, env = {}) =>
  new Promise((resolve) => {
    const begun = Date.now()
    const child = spawn(process.execPath, [scriptOf(command), ...args], {
      cwd: root,
      env: { ...process.env, NO_COLOR: '1', FORCE_COLOR: undefined, ...env },
      stdio: ['ignore', 'pipe', 'pipe']
    })
    let said = ''
    child.stdout.on('data', (text) => (said += text))
    child.stderr.on('data', (text) => (said += text))
    child.on('exit', (code) => {
      console.info(
        `\n── ${name}: ${code === 0 ? 'fine' : 'FAILED'} (${((Date.now() - begun) / 1000).toFixed(1)} s)\n${said.trim()}`
      )
      resolve(code === 0)
    })
  })

const built = build().catch((error) => console.error(error.message))
async function tryOut() {
  // Each file begins with a heap of its own: small ones are quicker to get than to sweep.
  const small = `${process.env.NODE_OPTIONS ?? ''} --max-semi-space-size=2`
  const areUnitsFine = await check('unit tests', 'vitest', ['run', '--reporter', 'dot'], { NODE_OPTIONS: small })
  const DIST = await built
  const env = { DIST, RESULTS, CHROMIUM: await findChromium() }
  const isAppFine = Boolean(DIST) && (await check('browser tests', 'playwright', ['test'], env))
  if (isAppFine) forgetResults()
  return [areUnitsFine, isAppFine]
}
const results = await Promise.all([
  check('types', 'vue-tsc', []),
  check('types of what runs in web views', 'vue-tsc', ['-p', 'src']),
  check('lint', 'oxlint', []),
  check('format', 'oxfmt', ['--check']),
  tryOut()
]).then((each) => each.flat())

const failed = results.filter((fine) => !fine).length
console.info(`\nchecks: ${results.length - failed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
