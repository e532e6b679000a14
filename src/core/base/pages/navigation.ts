import { shallowRef, watch } from 'vue'
import type { Id } from '../ids'
import type { RouteName } from './routes'

/** What a page is handed by the one that opens it. */
export interface HandOver {
  /** The register starts with this member, coupon or scanned code; the member list opens the member. */
  client?: { id?: Id }
  coupon?: { couponCode?: string }
  scanBarcode?: string
  /** Home was opened by signing in. */
  fromLogin?: boolean
  /** The return editor starts a new document. */
  newRefundOrder?: unknown
  /** A document has come into being elsewhere: its list starts anew, so that it is seen there. */
  newDocument?: true
}

interface Navigator {
  push(to: { name: RouteName; query?: Record<string, string> }): unknown
  replace(to: { name: RouteName }): unknown
  back(): void
}

let navigator: Navigator | undefined
const waiting: Partial<Record<RouteName, HandOver>> = {}

/** The page that the user sees now; the router keeps it current. */
export const pageOnShow = shallowRef<RouteName>()

/** The page that has been asked for and isn't there yet. */
export const pageOpening = shallowRef<RouteName>()

/**
 * For what would be asked on a page that may have been left: there it would take the keys of another one. True once the
 * page is on show, false when its user has signed out.
 */
export async function whenOnShow(name: RouteName) {
  while (![undefined, name, 'Login'].includes(pageOnShow.value))
    await new Promise((resolve) => watch(pageOnShow, resolve, { once: true }))
  return pageOnShow.value !== 'Login'
}

/** Handed in by the router when it is made. */
export const navigateWith = (router: Navigator) => void (navigator = router)

/** Opens a page and hands it what doesn't belong into the address; what an earlier try left there is gone. */
export function openPage(name: RouteName, handOver?: HandOver, query?: Record<string, string>) {
  waiting[name] = handOver
  return navigator?.push({ name, query })
}

/** The same without leaving the present page in the history. */
export function replacePage(name: RouteName, handOver?: HandOver) {
  waiting[name] = handOver
  return navigator?.replace({ name })
}

export const goBack = () => navigator?.back()

/** For a page that the user is about to get back to. */
export const leaveFor = (name: RouteName, handOver: HandOver) => void (waiting[name] = handOver)

/** What the page was handed, once: the next visit starts without it. */
export function takeHandOver(name: RouteName): HandOver {
  const given = waiting[name] ?? {}
  delete waiting[name]
  return given
}
