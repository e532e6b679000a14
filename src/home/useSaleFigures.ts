import { computed, reactive } from 'vue'
import { getSaleDetailListSumSimple } from '@/api/reports'
import { yesTo } from '@/core/base/answer'
import { latest } from '@/core/base/latest'
import { showFail } from '@/core/base/messages'
import { ServerConfig } from '@/core/base/serverConfig'
import { perUser } from '@/core/base/storage'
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

  async function askFigures(filter: HomeDataFilter) {
    const query = { ...figurePeriods(), ...filter, resourceEnName: 'saleReportView' }
    const reply = await yesTo(getSaleDetailListSumSimple(query), '获取销售数据失败，请重试')
    return reply && readFigures(reply)
  }

  const newest = latest()
  /** A filter that is saved once its figures are there. */
  let isNew = false
  async function getSaleReportData() {
    const isNewest = newest()
    state.gettingData = mayOrTell('saleReportView', '您没有查看销售报表的权限', showFail)
    if (!state.gettingData) return
    const filter = { ...state.filterForm }
    state.isLimited = isLimited(filter)
    // Settings that arrive while the figures are on their way may hold a newer filter, from another device.
    isNew = differsFromSaved(filter)
    const answer = await askFigures(filter).catch(() => undefined)
    if (!isNewest()) return
    Object.assign(state, answer ?? NO_FIGURES, { gettingData: false })
    if (answer && isNew) void rememberSetting({ configKey: FILTER, configValue: JSON.stringify(filter), device: 2 })
    isNew = false
  }

  function toggleDataVisible() {
    state.dataVisible = !state.dataVisible
    visibleTo.set(currentUserId(), state.dataVisible)
  }

  /** Each visit to the page begins as the user left the last one, with new figures. */
  function begin() {
    const { comStore, saler } = appStore.state
    const salespeople = saler.salerList.map(({ val, status }) => ({ id: val, status }))
    state.dataVisible = Boolean(visibleTo.get(currentUserId()) ?? true)
    if (!isNew) state.filterForm = savedFilter(userSetting(FILTER), comStore.allComstore, salespeople)
    void getSaleReportData()
  }

  return { state, figures, saleReportView, getSaleReportData, toggleDataVisible, begin }
}
