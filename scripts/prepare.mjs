// What has to stand before anything runs. Uses nothing but Node itself, so that it works on a fresh machine.
import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync
} from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))
const at = (...parts) => path.join(root, ...parts)

/** Runs a command in the project's folder; rejects when it fails. */
export const run = (command, args, options = {}) =>
  new Promise((resolve, reject) => {
    const child = spawn(command, args, { cwd: root, stdio: 'inherit', ...options })
    child.on('error', reject)
    child.on('exit', (code) =>
      code === 0 ? resolve() : reject(new Error(`${[command, ...args].join(' ')} ended with ${code}`))
    )
  })

/** What Node runs for a tool: its command in .bin needs a shell on Windows, which stumbles at C:\Users\Li Ming. */
export function scriptOf(name) {
  const { bin } = JSON.parse(readFileSync(at('node_modules', name, 'package.json'), 'utf8'))
  return at('node_modules', name, bin[name] ?? bin)
}
export const tool = (name, args, options) => run(process.execPath, [scriptOf(name), ...args], options)

const files = (place) =>
  !existsSync(place)
    ? []
    : statSync(place).isFile()
      ? [place]
      : readdirSync(place)
          .sort()
          .flatMap((name) => files(path.join(place, name)))

const fingerprint = (places, extra = '') => {
  const hash = createHash('sha256').update(extra)
  for (const file of places.flatMap((place) => files(at(place))))
    hash.update(path.relative(root, file)).update(readFileSync(file))
  return hash.digest('hex')
}

/** Runs the work unless it has been done for this very state. */
async function once(mark, state, work) {
  if (existsSync(mark) && readFileSync(mark, 'utf8') === state) return
  await work()
  mkdirSync(path.dirname(mark), { recursive: true })
  writeFileSync(mark, state)
}

export const installPackages = () =>
  once(at('node_modules', '.installed'), fingerprint(['package-lock.json'], process.version), () => {
    console.info('Installing packages …')
    const how = existsSync(at('node_modules')) ? 'install' : 'ci'
    // On Windows only a shell finds npm.
    return run(`npm ${how} --prefer-offline --no-fund --no-audit --loglevel=error`, [], { shell: true })
  })

const settings = () =>
  Object.entries(process.env)
    .filter(([name]) => name.startsWith('VITE_'))
    .sort()
    .join()

const BUILDS = at('.cache', 'builds')
const KEPT = 5

/**
 * Builds the app as its sources and the deployment's settings stand, once for each state, and gives the folder.
 * Nobody builds over a folder that somebody else is serving, so several runs can go on side by side.
 */
export async function build() {
  const state = fingerprint(
    ['src', 'public', 'index.html', 'vite.config.ts', 'package.json', 'package-lock.json'],
    settings()
  )
  const folder = path.join(BUILDS, state.slice(0, 16))
  if (existsSync(folder)) {
    // The builds that nobody uses are the oldest.
    utimesSync(folder, new Date(), new Date())
    return folder
  }
  console.info('Building …')
  const making = `${folder}.${process.pid}`
  await tool('vite', ['build', '--outDir', making, '--logLevel', 'warn', '--bypass-lock'])
  if (existsSync(folder)) rmSync(making, { recursive: true })
  else renameSync(making, folder)
  const byAge = readdirSync(BUILDS)
    .map((name) => path.join(BUILDS, name))
    .sort((one, other) => statSync(other).mtimeMs - statSync(one).mtimeMs)
  for (const old of byAge.slice(KEPT)) rmSync(old, { recursive: true, force: true })
  return folder
}

/** What a run of the browser tests says about its failures: a folder for each run, gone where there are none. */
export const RESULTS = at('test-results', String(process.pid))
export const forgetResults = () => rmSync(RESULTS, { recursive: true, force: true })

export const onPath = (name) =>
  (process.env.PATH ?? '')
    .split(path.delimiter)
    .map((folder) => path.join(folder, name))
    .find((file) => existsSync(file))

/** Chromium without a window: tests take two thirds of the time in it. */
const SHELL = 'chromium-headless-shell'

const installed = () =>
  process.env.CHROMIUM ||
  [SHELL, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'].map(onPath).find(Boolean)

/** A Chromium on this machine: named in CHROMIUM, on the PATH, or the test runner's own. */
export async function findChromium() {
  if (installed()) return installed()
  const { chromium } = await import('@playwright/test')
  return existsSync(chromium.executablePath()) ? chromium.executablePath() : undefined
}

/** Debian's packages and how to install them, where they can be had. */
export async function installFromDebian(what, packages) {
  if (process.getuid?.() !== 0 || !onPath('apt-get')) return
  console.info(`Installing ${what} …`)
  const quiet = { stdio: ['ignore', 'ignore', 'inherit'], env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  await run('apt-get', ['update'], quiet)
  await run('apt-get', ['install', '-y', ...packages], quiet)
}

async function installChromium() {
  if (process.env.CHROMIUM || onPath(SHELL)) return
  await installFromDebian('Chromium', ['--no-install-recommends', SHELL, 'fonts-noto-cjk'])
}

/** The packages and a browser for the tests: side by side, since each takes a while. */
export async function installAll() {
  const browser = installChromium().catch((error) => console.error(error.message))
  await Promise.all([installPackages(), browser])
  if (installed()) return
  if (!(await findChromium())) await tool('playwright', ['install', 'chromium'])
  if (!onPath('apt-get') || (process.getuid?.() !== 0 && !onPath('sudo'))) return
  // A fresh Ubuntu lacks libraries that it needs. They cost a password, so only who can't start it is asked.
  const bringLibraries = () => tool('playwright', ['install-deps', 'chromium']).catch(() => {})
  await run(await findChromium(), ['--version'], { stdio: 'ignore' }).catch(bringLibraries)
}
