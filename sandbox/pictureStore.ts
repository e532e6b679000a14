import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import type { MediaRow } from '../src/api/goods.ts'
import type { UploadPolicy } from '../src/api/content.ts'
import { ok, sendJson } from './http.ts'
import { picture } from './pictures.ts'
import { refuse } from './refusal.ts'
import type { Shop } from './shop/types.ts'

/** Pictures are uploaded to this address, and shown from below it. */
export const STORE = '/sandbox/store/'

const files = new Map<string, { type: string; content: Buffer }>()
/** Uploads that are allowed, by the name that their file will have. */
const expected = new Map<string, Shop>()
const libraries = new WeakMap<Shop, MediaRow[]>()

/** The company's uploads, the newest first. */
export const uploadsOf = (shop: Shop) => libraries.get(shop) ?? []

/** Allows one upload. */
export function newPolicy(shop: Shop, fileName = ''): UploadPolicy {
  const storeName = randomUUID() + (/\.\w+$/.exec(fileName)?.[0] ?? '')
  expected.set(storeName, shop)
  return { host: STORE, policy: 'sandbox', accessid: 'sandbox', callback: 'sandbox', signature: 'sandbox', storeName }
}

async function take(request: IncomingMessage) {
  const headers = { 'Content-Type': request.headers['content-type'] ?? '' }
  const form = await new Response(Readable.toWeb(request) as ReadableStream, { headers }).formData()
  const name = String(form.get('key'))
  const file = form.get('file')
  const shop = expected.get(name)
  if (!shop || !(file instanceof File) || !file.type.startsWith('image/')) return refuse('图片无法保存')
  expected.delete(name)
  files.set(name, { type: file.type, content: Buffer.from(await file.arrayBuffer()) })

  const url = `http://${request.headers.host}${STORE}${name}`
  const id = files.size + 100_000
  libraries.set(shop, [{ sourceId: id, titleImgUrl: url, url }, ...uploadsOf(shop)])
  return ok({ id, name: file.name, url })
}

/** The picture at an address, to stand inside another one: those can't fetch anything. */
export function pictureData(address: string) {
  const { pathname } = new URL(address, 'http://sandbox')
  const { type, content } = files.get(pathname.slice(STORE.length)) ?? {
    type: 'image/svg+xml',
    content: Buffer.from(picture(decodeURI(pathname)))
  }
  return `data:${type};base64,${content.toString('base64')}`
}

/** The picture store: takes what a policy allows, and shows it from then on. */
export async function answerStore(request: IncomingMessage, response: ServerResponse, path: string) {
  if (request.method === 'POST') return sendJson(response, await take(request))
  const file = files.get(path.slice(STORE.length))
  if (!file) return response.writeHead(404).end()
  response.writeHead(200, { 'Content-Type': file.type }).end(file.content)
}
