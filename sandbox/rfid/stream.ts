import { createHash } from 'node:crypto'
import { createServer, type Server } from 'node:http'
import type { Duplex } from 'node:stream'

const PROTOCOL = '258EAFA5-E914-47DA-95CA-C5AB0DC85B11'

/** One text of up to 64 KB, as a WebSocket carries it. */
function frame(text: string) {
  const body = Buffer.from(text)
  const head = body.length < 126 ? [0x81, body.length] : [0x81, 126, body.length >> 8, body.length & 255]
  return Buffer.concat([Buffer.from(head), body])
}

/** A server that only talks: whoever connects hears what is sent from then on. */
export function tagStream() {
  const listeners = new Set<Duplex>()
  const server: Server = createServer((_, response) => response.writeHead(404).end())
  server.on('upgrade', ({ headers }, socket) => {
    const accept = createHash('sha1').update(`${headers['sec-websocket-key']}${PROTOCOL}`).digest('base64')
    socket.write(
      `HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: ${accept}\r\n\r\n`
    )
    listeners.add(socket)
    socket.on('close', () => listeners.delete(socket)).on('error', () => socket.destroy())
    // All that a listener ever says is that it goes.
    socket.on('data', () => socket.end())
  })
  return {
    server,
    send: (content: unknown) => listeners.forEach((socket) => socket.write(frame(JSON.stringify(content)))),
    hangUp: () => listeners.forEach((socket) => socket.destroy())
  }
}
