import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { askBackend } from './backend.ts'
import { browserFile } from './browserFiles.ts'
import { contentFile } from './content.ts'
import { openDesks } from './desk/desks.ts'
import { folder } from './files.ts'
import { readBody, sendFile, sendJson, sendText, type Fields } from './http.ts'
import { helpPage } from './help.ts'
import { picture } from './pictures.ts'
import { answerStore, STORE } from './pictureStore.ts'
import { Refusal } from './refusal.ts'
import { grow } from './shop/growth.ts'
import { LostReply } from './trouble.ts'
import { visitors } from './visitors.ts'

type Middleware = (request: IncomingMessage, response: ServerResponse, next: () => void) => void

interface Options {
  /** 0: any free port. */
  port?: number
  /** The built app; or the development server that stands in for it. */
  dist?: string
  /** Files go out packed, as from a web server on the road. That takes a while at first. */
  isPacked?: boolean
  middleware?: Middleware
  /** Where the PC's print service can listen. */
  printPorts?: number[]
  /** The same for the RFID assistant: for commands, and for its stream. */
  rfidPorts?: { http: number[]; stream: number }
}

/** Where the app looks for the PC's devices: one sandbox at a time can have these ports. */
export const PC_PORTS = { printPorts: [8900, 8902, 8903], rfidPorts: { http: [8080, 18080], stream: 8183 } }

/** The device script comes before all others, so that the app finds the device that the address names. */
const withDevice = (page: string) => page.replace('<head>', '<head><script src="/sandbox/device.js"></script>')

/** What docs/nginx/one-host.conf has for shops: whatever the app does in the browser tests, it does under it. */
const POLICY = [
  "default-src 'self'",
  "img-src 'self' data: blob:",
  "font-src 'self' data:",
  'worker-src blob:',
  "connect-src 'self' http://127.0.0.1:* http://localhost:* ws://localhost:*"
].join('; ')

/** The world outside the app: its files, the backend with a shop for each browser profile, and all that they reach. */
export async function startSandbox({
  port = 0,
  dist,
  isPacked = true,
  middleware,
  printPorts = [0],
  rfidPorts = { http: [0], stream: 0 }
}: Options = {}) {
  const { shops, welcome, visit, endSessions } = visitors()
  const serve = dist ? folder(dist, isPacked) : undefined
  /** What the app has reported, newest last. */
  const log: Fields[] = []

  async function answerBackend(request: IncomingMessage, response: ServerResponse, url: URL) {
    const visitor = visit(request, response)
    const reply = await askBackend(visitor, url, await readBody(request))
    return reply instanceof File ? sendFile(response, reply) : sendJson(response, reply)
  }

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const url = new URL(request.url ?? '/', 'http://sandbox')
    const path = decodeURIComponent(url.pathname)
    if (path.endsWith('.ac')) return answerBackend(request, response, url)
    if (path === '/sandbox/log') return sendJson(response, log)
    if (path === '/sandbox/endSession') return sendJson(response, { ended: endSessions(request) })
    if (path === '/sandbox/grow') {
      const { shop } = visit(request, response, welcome(request, response))
      grow(shop, Object.fromEntries([...url.searchParams].map(([kind, count]) => [kind, Number(count)])))
      return sendJson(response, { goods: shop.goods.length, members: shop.members.length })
    }
    if (path === '/sandbox/') welcome(request, response)
    const own = await browserFile(path)
    if (own) return sendText(response, own.name, own.text)
    if (path.startsWith('/sandbox/desk/'))
      return (await opened).answer(request, response, path.slice('/sandbox/desk/'.length), visit(request, response))
    if (path.startsWith(STORE)) return answerStore(request, response, path)
    if (path.startsWith('/sandbox/pictures/')) return sendText(response, path, picture(path))
    if (path.startsWith('/mms/m/help/')) return sendText(response, path, helpPage(path))
    if (path.startsWith('/logstores/')) {
      log.push({ store: path.split('/')[2], ...Object.fromEntries(url.searchParams) })
      log.splice(0, log.length - 500)
      return response.end()
    }
    const file = contentFile(path)
    if (file) return sendJson(response, file)

    const isPage = path === '/' || path === '/index.html'
    if (isPage) welcome(request, response)
    if (isPage && dist) response.setHeader('Content-Security-Policy', POLICY)
    if (await serve?.(request, response, isPage ? '/index.html' : path, isPage ? withDevice : undefined)) return
    if (!middleware) return response.writeHead(404).end()
    if (isPage) {
      const end = response.end.bind(response) as (page?: string) => ServerResponse
      response.end = ((page?: string) => end(page && withDevice(String(page)))) as ServerResponse['end']
    }
    middleware(request, response, () => response.writeHead(404).end())
  }

  // Node closes idle connections after five seconds, just when a test may be using one again.
  const server = createServer({ keepAliveTimeout: 600_000 }, (request, response) => {
    answer(request, response).catch((error: unknown) => {
      // Before the first byte has come, browsers send the request again by themselves.
      if (error instanceof LostReply)
        return void response.writeHead(200, { 'Content-Length': 2 }).write(' ', () => response.destroy())
      if (error instanceof Refusal) {
        const { message: content, statusCode, object, httpStatus } = error
        return sendJson(response, { statusCode, content, object }, httpStatus)
      }
      console.error(request.method, request.url?.split('?')[0], error)
      sendJson(response, { statusCode: 500, content: '' }, 500)
    })
  })
  const listening = new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, resolve))
  // The devices take ports that the app leaves them.
  const opened = listening.then(() => openDesks(printPorts, rfidPorts))
  const desks = await opened

  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    shops,
    printPort: desks.printPort,
    rfidPorts: desks.rfidPorts,
    async close() {
      await desks.close()
      server.closeAllConnections()
      await new Promise((resolve) => server.close(resolve))
    }
  }
}
