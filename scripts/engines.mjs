// npm run engines: the browser tests in the oldest Chromium that the till promises, and a day's work in WebKit.
import {
  cpSync,
  createReadStream,
  createWriteStream,
  existsSync,
  mkdirSync,
  renameSync,
  rmSync,
  writeFileSync
} from 'node:fs'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { createBrotliDecompress } from 'node:zlib'
import { build, installAll, installFromDebian, onPath, root, run, tool } from './prepare.mjs'

const place = path.join(root, '.cache', 'engines')
const at = (...parts) => path.join(place, ...parts)
const CHROMIUM = at('chromium', 'chromium')

/** The browser, and the last test runner that can drive it. They are nobody else's: the project's own packages stay. */
async function installOldChromium() {
  if (existsSync(CHROMIUM)) return
  console.info('Installing Chromium 85 …')
  mkdirSync(at('chromium'), { recursive: true })
  writeFileSync(at('package.json'), '{ "private": true }')
  const packages = ['chrome-aws-lambda@5.2.1', '@playwright/test@1.49.1']
  const how = [
    '--legacy-peer-deps',
    '--ignore-scripts',
    '--no-package-lock',
    '--no-fund',
    '--no-audit',
    '--loglevel=error'
  ]
  await run('npm', ['install', ...how, ...packages], { cwd: place })
  const unpack = (name, target) =>
    pipeline(
      createReadStream(at('node_modules', 'chrome-aws-lambda', 'bin', name)),
      createBrotliDecompress(),
      createWriteStream(target, { mode: 0o755 })
    )
  await unpack('swiftshader.tar.br', at('graphics.tar'))
  await run('tar', ['-xf', at('graphics.tar'), '-C', at('chromium')])
  await unpack('chromium.br', `${CHROMIUM}.part`)
  renameSync(`${CHROMIUM}.part`, CHROMIUM)
}

async function installWebKit() {
  if (onPath('WebKitWebDriver') && onPath('Xvfb')) return
  await installFromDebian('WebKit', ['webkit2gtk-driver', 'xvfb'])
}

/** A copy of the tests finds the old runner beside it, and all else where it always is. */
async function tryOldChromium(DIST, args) {
  const copy = at(`run-${process.pid}`)
  for (const name of ['e2e', 'sandbox', 'src', 'package.json', 'tsconfig.json', 'playwright.config.ts'])
    cpSync(path.join(root, name), path.join(copy, name), { recursive: true })
  const runner = at('node_modules', '.bin', 'playwright')
  await run(runner, ['test', '-c', 'e2e/oldChromium.config.ts', ...args], {
    cwd: copy,
    env: { ...process.env, DIST, CHROMIUM }
  }).finally(() => rmSync(copy, { recursive: true, force: true }))
}

await installAll()
await installOldChromium()
await installWebKit()
const DIST = await build()
const tries = {
  'Chromium 85': () => tryOldChromium(DIST, process.argv.slice(2)),
  WebKit: () => {
    const go = () => tool('tsx', ['e2e/webkit.ts'], { env: { ...process.env, DIST } })
    return process.env.CI ? go().catch(go) : go()
  }
}
const failed = []
for (const [engine, go] of Object.entries(tries)) {
  console.info(`\n── ${engine}`)
  await go().catch((error) => failed.push(`${engine}: ${error.message}`))
}
console.info(failed.length ? `\n${failed.join('\n')}` : '\nBoth engines: fine')
process.exit(failed.length ? 1 : 0)
