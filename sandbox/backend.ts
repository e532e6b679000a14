import qs from 'qs'
import { endpoints, openEndpoints } from './api/index.ts'
import { parseBody, type Call, type Fields, type OpenCall } from './http.ts'
import { Refusal, refuse } from './refusal.ts'
import { openShop } from './shop/history.ts'
import type { Shop, User } from './shop/types.ts'
import { makeTrouble, withTrouble, type Trouble } from './trouble.ts'

/** The services share one table: their bases differ only in the first folder. A company's number says no more than the login does. */
const endpointOf = (pathname: string) => pathname.replace(/^\/(is|tms)(?=\/)/, '').replace(/\/\d+(?=\/)/, '')

type Visit = Omit<OpenCall, 'query' | 'body'>

/** Answers a request to the backend, or refuses it. */
export function askBackend(visit: Visit, url: URL, body: unknown): Promise<unknown> {
  const path = endpointOf(url.pathname)
  const open = openEndpoints[path]
  const guarded = endpoints[path]
  if (!open && !guarded) {
    console.warn(`The sandbox has no ${path} yet: see sandbox/README.md`)
    refuse(`沙箱里还没有这个接口：${path}`, 404, undefined, 404)
  }
  const query = qs.parse(url.search, { ignoreQueryPrefix: true }) as Fields
  const call = { ...visit, query, body: body as Fields }
  return withTrouble(visit.companies, path, call.body, () => {
    if (open) return open(call)
    const { session, ...rest } = call
    if (!session || session.awaitsCode) return refuse('登录已失效，请重新登录', 1403, undefined, 403)
    return guarded!({ ...rest, user: session.user } satisfies Call)
  })
}

interface Request {
  url: string
  params?: object
  data?: unknown
}

/**
 * The backend without a server, for tests that mock the request function and simulate the clock: `ask` takes what that
 * function is given and resolves with the reply's body. A lost reply rejects, as does an answer with an error status.
 */
export function signedIn(shop: Shop = openShop(), user: User = shop.users[0]!) {
  const companies = [shop]
  const session = { id: 'test', companies, shop, user, awaitsCode: false }
  const visit: Visit = { shop, companies, session, signIn: () => undefined, signOut: () => undefined }
  return {
    shop,
    makeTrouble: (trouble: Trouble) => makeTrouble(companies, trouble),
    async ask({ url, params, data }: Request): Promise<unknown> {
      const address = new URL(url, 'http://sandbox')
      const query = qs.stringify(params, { skipNulls: true })
      if (query) address.search += (address.search ? '&' : '?') + query
      // As it would come over the wire.
      const body = typeof data === 'string' ? parseBody(data) : parseBody(JSON.stringify(data ?? {}), 'json')
      try {
        return JSON.parse(JSON.stringify(await askBackend(visit, address, body)))
      } catch (error) {
        if (!(error instanceof Refusal) || error.httpStatus !== 200) throw error
        const { message: content, statusCode, object } = error
        return JSON.parse(JSON.stringify({ statusCode, content, object }))
      }
    }
  }
}
