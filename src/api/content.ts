import type { ServerBase } from '@/core/base/serverConfig'
import type { Id, ServerReply } from './replies'
import { as, type Extra, get, post, SILENT } from './rows'

export interface Area {
  id: Id
  /** 0 for a province. */
  pid: Id
  areaName: string
}

/** Where and with what a picture is uploaded. */
export interface UploadPolicy {
  host: string
  policy: string
  accessid: string
  callback: string
  signature: string
  storeName: string
}

const FILE = { base: 'cdnServer', withCredentials: false } as const

/** Only addresses are made of these: nobody is told when they don't come. */
export const getAllArea = get<Area[]>('/res/lib/area/allArea.json', as.none, { ...FILE, ...SILENT })
/** A JSON file of the content host, never an old copy of it. */
export const getCdnJson = <T = unknown>(path: string, silence?: Extra) =>
  get<T>(`${path}?random=${Date.now()}`, as.none, FILE)(silence)

/** Posts to a path that the caller has put together, its query included. */
export const postServerPath = <R = ServerReply<UploadPolicy>>(path: string, body?: object, base?: ServerBase) =>
  post<R>(path, as.body, { base })(body)
