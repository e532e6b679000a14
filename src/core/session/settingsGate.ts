import { delay } from 'es-toolkit'
import { watch } from 'vue'
import { beforeWriting, SILENT } from '@/api/rows'
import { on } from '@/core/base/events'
import { latest } from '@/core/base/latest'
import { DialogBackStack } from '@/core/base/pages/dialogStack'
import { appStore } from '@/core/store'

/* Prices, passwords and rights hang on the company's settings: without them they would all count as off. */

const areThere = () => Boolean(appStore.state.user.companyConfigList)
const ask = () => appStore.dispatch('user/GetCompanyConfigJson', SILENT).catch(() => {})
const PAUSE = 2000

let isAtWork = false
let isOpen = false
const newest = latest()

/** What was begun without them would still be sent without them: it has to be over first. */
async function open() {
  const isNewest = newest()
  while (isNewest() && !isOpen) {
    if (!areThere()) await ask()
    if (areThere() && !DialogBackStack.isOpen()) isOpen = true
    else await delay(PAUSE)
  }
}

function whyShut() {
  if (isOpen || !appStore.state.user.userLoginInfo) return undefined
  isOpen = areThere()
  if (isOpen) return '公司设置刚刚载入，请核对后再提交一次'
  void ask()
  return '公司设置还没有载入，暂时不能收款和保存。正在重新获取，请稍后再试'
}

/** Nothing is booked or saved before the company's settings are there. The till asks for them until it has them. */
export function waitForCompanySettings() {
  beforeWriting(whyShut)
  watch(areThere, (there) => void (isOpen = there && !(isAtWork && DialogBackStack.isOpen())), {
    immediate: true,
    flush: 'sync'
  })
  on('signedIn', () => {
    isAtWork = true
    void open()
  })
  on('signedOut', () => {
    isAtWork = false
    newest()
  })
}
