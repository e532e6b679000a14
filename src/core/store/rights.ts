import { showText } from '@/core/base/messages'
import type { AppRoute, RouteName } from '@/core/base/pages/routes'
import { appStore } from './index'

/** Whether the user holds this right, or all of these; with any, at least one of them. */
export function includeAuthority(codes: readonly string[] | string = [], any = false): boolean {
  if (!codes.length) return true
  const held = appStore.state.user.userLoginInfo?.accessResource ?? []
  if (typeof codes === 'string') return held.includes(codes)
  return any ? codes.some((code) => held.includes(code)) : codes.every((code) => held.includes(code))
}

/** For what somebody presses: who lacks the right is told so, in these words. */
export function mayOrTell(right: string, refusal: string, tell: (words: string) => void = showText) {
  const may = includeAuthority(right)
  if (!may) tell(refusal)
  return may
}

const isOpen = ({ meta }: AppRoute) => includeAuthority(meta.authority)

/** The page to open for this name: itself, or where it is refused the first page of its frame that isn't. */
export function toAuthorityRouter(routes: AppRoute[] = [], name?: RouteName, parent?: AppRoute): AppRoute | undefined {
  for (const route of routes) {
    const found =
      route.name === name
        ? [route, ...(parent?.children ?? [])].find(isOpen)
        : toAuthorityRouter(route.children, name, route)
    if (found) return found
  }
  return undefined
}
