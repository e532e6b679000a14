import { computed, onScopeDispose, reactive, watch } from 'vue'
import { getSaleDetailListSumSimple } from '@/api/reports'
import { SILENT } from '@/api/rows'
import { yesTo } from '@/core/base/backend/answer'
import { isRefusal } from '@/core/base/backend/reply'
import { perUser } from '@/core/base/kept/storage'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import { includeAuthority, mayOrTell } from '@/core/store/rights'
import { currentUserId, rememberSetting, userSetting } from '@/core/store/userSettings'
import { figurePeriods, isLimited, readFigures, savedFilter, standardFilter, type HomeDataFilter } from './homeFigures'

const FILTER = 'retailAppHomepageSearchConfig'

/** Who may look this far back into documents may see a month's sales; a day's, also those with the shorter rights. */
const MONTH_RIGHTS = [
  'allowableDocumentQueryDayAll',
  'allowableDocumentQueryDayLastOneHundredEightyDay',
  'allowableDocumentQueryDayLastNinetyDay',
  'allowableDocumentQueryDayLastSixtyDay',
  'allowableDocumentQueryDayLastThirtyDay'
]
const DAY_RIGHTS = [
  ...MONTH_RIGHTS,
  'allowableDocumentQueryDayLastSevenDay',
  'allowableDocumentQueryDayLastTwoDay',
  'allowableDocumentQueryDayToday'
]

/** Without an answer the page asks again, for as long as it is on show, in ms. */
const NEXT_TRY = 15_000

const HIDDEN = '******'
const NO_FIGURES = { todaysaleNumber: '', todaysumTrueAmount: '', monthsumTrueAmount: '' }

const visibleTo = perUser<boolean>('mainDataVisible')

const differsFromSaved = (filter: HomeDataFilter) =>
  appStore.state.user.userConfigs !== null && JSON.stringify(userSetting(FILTER)) !== JSON.stringify(filter)

/** The day's and the month's sales, as far as this user may and wants to see them. */
export function useSaleFigures() {
  const state = reactive({
    ...NO_FIGURES,
    gettingData: false,
    dataVisible: true,
    /** The figures on show leave something out. */
    isLimited: false,
    filterForm: standardFilter()
  })
  const saleReportView = computed(() => includeAuthority('saleReportView'))

  /** What each card shows. An empty text: the figure didn't come. */
  const figures = computed(() => {
    const shown = (figure: string, rights: string[] = []) =>
      saleReportView.value && state.dataVisible && includeAuthority(rights, true) ? figure : HIDDEN
    const amount = (text: string) => text && ServerConfig.currencySymbol + text
    return {
      today: shown(amount(state.todaysumTrueAmount), DAY_RIGHTS),
      orders: shown(state.todaysaleNumber),
      month: shown(amount(state.monthsumTrueAmount), MONTH_RIGHTS)
    }
  })

  async function askFigures(filter: HomeDataFilter, isAgain: boolean) {
    const query = { ...figurePeriods(), ...filter, resourceEnName: 'saleReportView' }
    const asked = getSaleDetailListSumSimple(query, isAgain ? SILENT : undefined)
    const isAnswered = asked.then(() => true, isRefusal)
    const figures = await yesTo(asked, '获取销售数据失败，请重试')
      .then((reply) => reply && readFigures(reply))
      .catch(() => undefined)
    return { figures, isAnswered: await isAnswered }
  }

  const newest = latest()
  /** A filter that is saved once its figures are there. */
  let isNew = false
  let isOnShow = false
  let nextTry: ReturnType<typeof setTimeout>
  function stop() {
    isOnShow = false
    clearTimeout(nextTry)
  }
  onScopeDispose(stop, true)
  async function load(isAgain = false) {
    const isNewest = newest()
    clearTimeout(nextTry)
    if (!mayOrTell('saleReportView', '您没有查看销售报表的权限', showFail)) return void (state.gettingData = false)
    // Nobody has to see each further try.
    state.gettingData = !isAgain
    const filter = { ...state.filterForm }
    state.isLimited = isLimited(filter)
    // Settings that arrive while the figures are on their way may hold a newer filter, from another device.
    isNew = differsFromSaved(filter)
    const { figures: found, isAnswered } = await askFigures(filter, isAgain)
    if (!isNewest()) return
    Object.assign(state, found ?? NO_FIGURES, { gettingData: false })
    if (found && isNew) void rememberSetting({ configKey: FILTER, configValue: JSON.stringify(filter), device: 2 })
    isNew = false
    if (!isAnswered && isOnShow) nextTry = setTimeout(load, NEXT_TRY, true)
  }
  const getSaleReportData = () => load()
  // A restart begins with the rights that it remembers: one that was given since comes with the user's record.
  watch(saleReportView, (mayView) => void (mayView && isOnShow && getSaleReportData()))

  function toggleDataVisible() {
    state.dataVisible = !state.dataVisible
    visibleTo.set(currentUserId(), state.dataVisible)
  }

  /** Each visit to the page begins as the user left the last one, with new figures. */
  function begin() {
    isOnShow = true
    const { comStore, saler } = appStore.state
    const salespeople = saler.salerList.map(({ val, status }) => ({ id: val, status }))
    state.dataVisible = Boolean(visibleTo.get(currentUserId()) ?? true)
    if (!isNew) state.filterForm = savedFilter(userSetting(FILTER), comStore.allComstore, salespeople)
    void getSaleReportData()
  }

  return { state, figures, saleReportView, getSaleReportData, toggleDataVisible, begin, stop }
}
