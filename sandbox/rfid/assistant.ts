import { createServer, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as delay } from 'node:timers/promises'
import { tagStream } from './stream.ts'

export interface ReaderTag {
  epc: string
  unicode: string
  skuCode: string
}
export type AssistantMood = 'on' | 'slow' | 'off'

const listen = (server: Server, port: number) =>
  new Promise<boolean>((resolve) =>
    server
      .once('error', () => resolve(false))
      .listen(port, '127.0.0.1', () => resolve(true))
      // The assistant ends with the sandbox.
      .unref()
  )
const portOf = (server?: Server) => (server?.address() as AddressInfo | null | undefined)?.port

/**
 * The RFID tag system's scanning assistant on this PC, with a reader and what lies on it. Of its ports it takes the first
 * that is free; where another sandbox has the stream's, there is no assistant.
 */
export async function startRfidAssistant({ http, stream }: { http: number[]; stream: number }) {
  let mood: AssistantMood = 'on'
  let running: { server: Server; tags: ReturnType<typeof tagStream> } | undefined
  let isReading = false
  let onReader: ReaderTag[] = []
  let read: ReaderTag[] = []

  /** The antenna sees some tags twice. */
  function see(tags: ReaderTag[]) {
    read = [...new Set([...read, ...tags])]
    for (let from = 0; from < tags.length; from += 10) running?.tags.send({ data: tags.slice(from, from + 10) })
    if (tags[0]) running?.tags.send(tags[0])
  }
  const begin = () => {
    isReading = true
    read = []
    setTimeout(() => isReading && see(onReader), 100)
  }
  const commands: Record<string, () => object | void> = {
    status: () => ({ scanOpened: true }),
    scanstart: begin,
    scanrestart: begin,
    scanstop: () => void (isReading = false),
    scandata: () => ({ data: read }),
    scanfinish: () => void (isReading = false),
    doorreg: () => {},
    doorunreg: () => {},
    senddoor: () => {}
  }

  async function answer(path: string, response: ServerResponse) {
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Connection', 'close')
    const command = commands[path.slice(1)]
    if (!command) return response.writeHead(404).end()
    if (mood === 'slow') await delay(1500)
    response.setHeader('Content-Type', 'application/json').end(JSON.stringify({ success: true, ...command() }))
  }

  async function start() {
    const tags = tagStream()
    if (!(await listen(tags.server, stream))) return
    for (const port of http) {
      const server = createServer(({ url = '' }, response) => void answer(url, response))
      if (!(await listen(server, port))) continue
      running = { server, tags }
      // The assistant comes back where it was.
      http = [portOf(server)!]
      stream = portOf(tags.server)!
      return
    }
    tags.server.close()
  }
  async function stop() {
    const old = running
    running = undefined
    old?.tags.hangUp()
    old?.tags.server.close()
    old?.server.closeAllConnections()
    await new Promise((resolve) => (old ? old.server.close(resolve) : resolve(undefined)))
  }
  await start()

  return {
    stop,
    state: () => ({ mood, isReading, onReader: onReader.length }),
    ports: () => ({ httpPort: portOf(running?.server), wsPort: portOf(running?.tags.server) }),
    async turn(next: AssistantMood) {
      if (next === 'off') await stop()
      else if (!running) await start()
      mood = next
    },
    /** A basket, or nothing. */
    put(tags: ReaderTag[]) {
      onReader = tags
      if (isReading) see(tags)
    }
  }
}
export type RfidAssistant = Awaited<ReturnType<typeof startRfidAssistant>>
