/*
 * Starts the sandbox server for the built app and prints its addresses and the accounts to sign in
 * with.
 */
import { fileURLToPath } from 'node:url'
import { PC_PORTS, startSandbox } from './server.ts'

/**
 * With `||` an empty PORT falls back to 4173 too, and so does 0.
 */
const port = Number(process.env.PORT || 4173)
const dist = process.env.DIST ?? fileURLToPath(new URL('../dist', import.meta.url))

try {
  const { url } = await startSandbox({ port, dist, ...PC_PORTS })
  console.info(`
沐柜星 is open:  ${url}
as a tablet:     ${url}/?device=tablet   (or ipad)
the desk:        ${url}/sandbox/         (codes to scan, printed paper, devices)

Sign in with the password Shop1234 as
  13800000001    the owner, who may do everything
  13800000002    a cashier
  13800000003    the stock keeper, who also needs the SMS code 246810

Each browser profile has a shop of its own until this server stops.
`)
} catch (error) {
  // Only a taken port gets a hint, any other error is thrown on. Setting exitCode marks the
  // failure and lets the process end by itself after the message is written.
  if ((error as { code?: string }).code !== 'EADDRINUSE') throw error
  console.error(`Port ${port} is taken, perhaps by an earlier start. PORT=${port + 1} npm start takes another.`)
  process.exitCode = 1
}
