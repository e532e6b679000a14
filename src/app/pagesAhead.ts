import { delay } from 'es-toolkit'
import { isLineBusy } from '@/core/base/backend/request'
import { on } from '@/core/base/events'
import { loadedAhead } from '@/core/base/pages/parts'
import type { PageName } from '@/core/base/pages/routes'
import { appStore } from '@/core/store'
import { includeAuthority } from '@/core/store/rights'
import { pages, router } from './router'

/** How long nobody has to have waited for the backend, in ms. */
const PAUSE = 500
/** How long nobody has to have tapped or typed: a page that comes keeps a slow tablet busy for a moment. */
const REST = 2000

let lastUsed = -REST
const isInUse = () => performance.now() - lastUsed < REST

const isOpenToUser = (name: PageName) => {
  const { authority } = router.resolve({ name }).meta as { authority?: string[] }
  return !authority || includeAuthority(authority)
}

async function loadPages() {
  const names = (Object.keys(pages) as PageName[]).filter((name) => name !== 'CashRegister' && isOpenToUser(name))
  if (isOpenToUser('CashRegister')) await loadedAhead(pages.CashRegister())
  for (const name of names) {
    do await delay(PAUSE)
    while (isLineBusy() || isInUse())
    // What the network fails now comes when it is wanted.
    if (!(await loadedAhead(pages[name]()))) return
  }
}

/** On a slow line, a page that first has to be fetched keeps its user waiting: they come before anybody wants them. */
export function loadPagesAhead() {
  for (const use of ['pointerdown', 'keydown'])
    window.addEventListener(use, ({ timeStamp }) => void (lastUsed = timeStamp), true)
  on('signedIn', () => void loadPages())
  // It comes while the browser's database is read.
  if (!appStore.state.user.userLoginInfo) void loadedAhead(pages.Login())
}
