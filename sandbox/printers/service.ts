import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { PC_PRINTERS } from '../desk/devices.ts'
import { readBody } from '../http.ts'

interface Job {
  printerName: string
  content: string
}

/**
 * The print service of a PC, a program of its own beside the browser. Of its ports it takes the first that is free:
 * another sandbox may have begun earlier. It prints only what it is allowed to, so that each sandbox gets its own jobs.
 */
export async function startPrintService(ports: number[], print: (job: Job) => boolean | 'vanishes') {
  let server: Server | undefined
  let isMute = false

  async function answer(request: IncomingMessage, response: ServerResponse) {
    if (isMute) return
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Allow-Headers', 'Content-Type')
    // Browsers send once more by themselves what a connection that they had kept has dropped.
    response.setHeader('Connection', 'close')
    const job = request.method === 'POST' && request.url === '/print' && ((await readBody(request)) as Job)
    const printed = job && PC_PRINTERS.includes(job.printerName) && print(job)
    if (printed === 'vanishes') response.destroy()
    else if (request.method === 'OPTIONS' || printed) response.end()
    else if (request.url === '/getLocalPrinters') response.end(JSON.stringify({ printers: PC_PRINTERS }))
    else response.writeHead(404).end()
  }

  async function stop() {
    const running = server
    server = undefined
    running?.closeAllConnections()
    await new Promise((resolve) => (running ? running.close(resolve) : resolve(undefined)))
  }

  /** False when the port is taken. */
  async function start(port: number) {
    await stop()
    isMute = false
    const fresh = createServer((request, response) => void answer(request, response))
    const isListening = await new Promise<boolean>((resolve) =>
      fresh.once('error', () => resolve(false)).listen(port, '127.0.0.1', () => resolve(true))
    )
    // The service ends with the sandbox.
    if (isListening) server = fresh.unref()
    return isListening
  }

  for (const port of ports) if (await start(port)) break
  const mute = () => void (isMute = true)
  return {
    ports,
    start,
    stop,
    mute,
    isMute: () => isMute,
    port: () => (server?.address() as AddressInfo | undefined)?.port
  }
}
