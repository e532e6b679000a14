import { shallowRef } from 'vue'
import type { NavigationGuard } from 'vue-router'
import { showText } from '@/core/base/messages'
import { mainRoute, type RouteName } from '@/core/base/pages/routes'
import { appStore } from '@/core/store'
import { waitStoreDiskHydration } from '@/core/store/persistence'
import { includeAuthority, toAuthorityRouter } from '@/core/store/rights'
import type SideMenu from './SideMenu.vue'

/** Keeps people without a login on the login page, and everybody out of pages that they have no right to. */
export const authorityGuard =
  (booted: Promise<unknown>): NavigationGuard =>
  async (to, from) => {
    await booted
    await waitStoreDiskHydration()
    if (!appStore.state.user.userLoginInfo) return to.name === 'Login' || { name: 'Login' }

    const authority = to.meta.authority as string[] | undefined
    if (!authority || includeAuthority(authority)) return true
    // Who taps a frame in the menu gets the first of its pages that is open to them.
    const permitted = to.redirectedFrom && toAuthorityRouter(mainRoute.children, to.name as RouteName)
    if (permitted) return { name: permitted.name }
    showText('权限不足，请联系贵公司负责人授权')
    // At start there is no page to stay on.
    return from.name ? false : { name: 'Home' }
  }

export const sideMenu = shallowRef<typeof SideMenu>()
export const loadMenu = async () => (sideMenu.value ??= (await import('./SideMenu.vue')).default)
/** The menu stands before the first page beside it opens: nothing jumps aside when it comes. */
export const menuGuard: NavigationGuard = async (to) => to.name === 'Login' || Boolean(await loadMenu())
