import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { OpenCall, Session } from './http.ts'
import { openShop } from './shop/history.ts'
import type { Shop } from './shop/types.ts'

const SHOP = 'sandboxShop'
/** The login travels as a cookie, which outlives a reload, and as the session header that the backend uses. */
const SESSION = 'LHSessionSID'

const cookies = (request: IncomingMessage) =>
  Object.fromEntries((request.headers.cookie ?? '').split('; ').map((pair) => pair.split('=')))

const setCookie = (response: ServerResponse, name: string, value: string, more = '') =>
  response.appendHeader('Set-Cookie', `${name}=${value}; Path=/; SameSite=Lax${more}`)

/** Who comes to the sandbox: each browser profile owns a shop, for as long as the server runs, and can register more. */
export function visitors() {
  const shops = new Map<string, Shop[]>()
  const sessions = new Map<string, Session>()

  const sessionOf = (request: IncomingMessage) =>
    sessions.get(String(request.headers[SESSION.toLowerCase()])) ?? sessions.get(String(cookies(request)[SESSION]))

  /** The key of the profile's shop, which it gets with its first page. */
  function welcome(request: IncomingMessage, response: ServerResponse) {
    const known = cookies(request)[SHOP]
    if (known) return known
    const key = randomUUID()
    // Whoever closes the browser finds their shop again.
    setCookie(response, SHOP, key, '; HttpOnly; Max-Age=31536000')
    return key
  }

  function shopsOf(key: string) {
    const owned = shops.get(key) ?? [openShop()]
    shops.set(key, owned)
    return owned
  }

  function visit(
    request: IncomingMessage,
    response: ServerResponse,
    known = cookies(request)[SHOP]
  ): Omit<OpenCall, 'query' | 'body'> {
    // Shop and backend are in one time zone, wherever this server runs: device.js tells which.
    const zone = cookies(request).sandboxZone
    if (zone && zone !== process.env.TZ) process.env.TZ = zone
    const session = sessionOf(request)
    // Whoever keeps no cookies never comes back to a shop: theirs stays only if they sign in.
    const companies = session?.companies ?? (known ? shopsOf(known) : [openShop()])
    return {
      shop: session?.shop ?? companies[0]!,
      companies,
      session,
      signIn(user, awaitsCode = false) {
        const id = randomUUID()
        shops.set(welcome(request, response), companies)
        const shop = companies.find(({ users }) => users.includes(user))!
        sessions.set(id, { id, companies, shop, user, awaitsCode })
        if (!awaitsCode) user.lastLoginTime = Date.now()
        setCookie(response, SESSION, id)
        response.setHeader(SESSION, id)
      },
      signOut: () => void (session && sessions.delete(session.id))
    }
  }

  /** Ends the profile's logins, as the backend does when it forgets them, and tells how many there were. */
  function endSessions(request: IncomingMessage) {
    const companies = shops.get(String(cookies(request)[SHOP]))
    const ended = [...sessions.values()].filter((session) => session.companies === companies)
    for (const { id } of ended) sessions.delete(id)
    return ended.length
  }

  return { shops, welcome, visit, endSessions }
}
