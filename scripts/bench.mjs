// npm run bench: how heavy and how quick the start is, what a cashier waits for, and what must stay quick with much in it.
// npm run bench -- goods members: these sections alone.
import path from 'node:path'
import { build, findChromium, installAll, root, tool } from './prepare.mjs'

const SECTIONS = ['start', 'table', 'register', 'tags', 'stocktake', 'designer', 'goods', 'members', 'reports', 'cart']

await installAll()
const dist = await build()
const bareFolder = path.join(root, 'node_modules', '.cache', 'bare')
const config = [
  '--config',
  'scripts/bench/vite.config.ts',
  '--outDir',
  bareFolder,
  '--logLevel',
  'error',
  '--bypass-lock'
]
await tool('vite', ['build', 'scripts/bench', ...config])

const { register } = await import('tsx/esm/api')
register()
const { chromium } = await import('@playwright/test')
const { startSandbox } = await import('../sandbox/server.ts')
const { ms } = await import('./bench/till.mjs')

const world = {
  browser: await chromium.launch({ executablePath: await findChromium() }),
  app: await startSandbox({ dist }),
  bare: await startSandbox({ dist: bareFolder })
}
/** Chinese characters take the room of two. */
const inColumn = (text, width) => text.padEnd(width - (text.match(/[\u3400-\u9fff]/g)?.length ?? 0))
const wanted = process.argv.slice(2)
for (const name of wanted.length ? wanted : SECTIONS)
  try {
    const { measure } = await import(`./bench/${name}.mjs`)
    for (const [what, figure, beside = ''] of await measure(world))
      console.info(`${inColumn(what, 56)}${(typeof figure === 'number' ? ms(figure) : figure).padStart(9)}  ${beside}`)
  } catch (error) {
    console.error(`${name} could not be measured: ${error.message}`)
    process.exitCode = 1
  }
await Promise.all(Object.values(world).map((part) => part.close()))
