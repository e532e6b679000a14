import { fileURLToPath } from 'node:url'
import { startSandbox } from './server.ts'

const { url } = await startSandbox({
  port: Number(process.env.PORT || 4173),
  dist: fileURLToPath(new URL('../dist', import.meta.url))
})

console.info(`
沐柜星 is open:  ${url}
as a tablet:     ${url}/?device=tablet   (or ipad)

Sign in with the password Shop1234 as
  13800000001    the owner, who may do everything
  13800000002    a cashier
  13800000003    the stock keeper; the code that comes by SMS is 246810

Each browser profile has a shop of its own, until this server stops.
`)
