/*
 * Answers requests for files below one root folder: it reads the file, lets the caller change the
 * text, sets type and caching and sends it, compressed where that is switched on and the browser
 * accepts it. Files under /assets/ may be cached for a year, and their packed bytes stay in memory
 * for later requests; others are packed anew each time.
 */
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import path from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.ts': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.wasm': 'application/wasm',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'
}
/**
 * Left out are, among others, formats that are compressed already, such as .webp and .woff2, where
 * packing gains next to nothing.
 */
const PACKED = new Set(['.html', '.js', '.css', '.json', '.svg'])

export const typeOf = (file: string) => TYPES[path.extname(file)] ?? 'application/octet-stream'

const brotli = promisify(brotliCompress)
const zip = promisify(gzip)
const pack = {
  br: (content: Buffer) => brotli(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gzip: (content: Buffer) => zip(content)
}

/** Serves a folder as a web server on the road would: packed, and kept for ever where the name changes with the content. */
export function folder(root: string, isPacked: boolean) {
  const packed = new Map<string, Promise<Buffer>>()

  async function packedOnce(key: string, work: () => Promise<Buffer>) {
    // Holds the promise, not the bytes, so a second request during the packing waits for the same
    // work.
    const done = packed.get(key) ?? work()
    packed.set(key, done)
    return done
  }

  /** False when there is no such file. */
  return async (
    request: IncomingMessage,
    response: ServerResponse,
    name: string,
    change?: (page: string) => string
  ) => {
    const file = path.join(root, path.normalize(name))
    let content: Buffer
    try {
      content = await readFile(file)
    } catch {
      return false
    }
    // Before the packing, so that the packed bytes carry the change.
    if (change) content = Buffer.from(change(content.toString()))
    const lasting = name.startsWith('/assets/')
    // Brotli goes first whatever order the header has; without the header nothing is found and the
    // content goes out plain.
    const way = (['br', 'gzip'] as const).find((known) => request.headers['accept-encoding']?.includes(known))
    response.setHeader('Content-Type', typeOf(file))
    response.setHeader('Cache-Control', lasting ? 'public, max-age=31536000, immutable' : 'no-cache')
    if (isPacked && way && PACKED.has(path.extname(file))) {
      response.setHeader('Content-Encoding', way)
      content = await (lasting ? packedOnce(`${way} ${file}`, () => pack[way](content)) : pack[way](content))
    }
    response.end(content)
    return true
  }
}
