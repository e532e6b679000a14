import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { Decimal, moneyText, type Amount } from '@/core/base/money'
import { dayjs } from '@/core/base/time'

/** Whose sales the home page counts; an empty text is everybody's. */
export interface HomeDataFilter {
  salerId: Id
  /** 0: the public shop, which stands in no list. */
  storeId: Id
  /** 2: only documents made at this till. */
  sourceTerminal: 2 | ''
}

/** Everybody's sales at this till. */
export const standardFilter = (): HomeDataFilter => ({ salerId: '', storeId: '', sourceTerminal: 2 })

/** The figures on show aren't those of the whole company. */
export const isLimited = (filter: HomeDataFilter) => Object.values(filter).some((choice) => choice !== '')

interface Choice {
  id: Id
  /** 1 while it is in use. */
  status?: unknown
}

/** The filter as the user left it, without what has been closed since. A list that isn't loaded yet closes nothing. */
export function savedFilter(
  saved: Partial<HomeDataFilter> | undefined,
  shops: Choice[],
  salespeople: Choice[]
): HomeDataFilter {
  const stillOpen = (chosen: Id = '', all: Choice[]) => {
    const open = all.filter(({ status }) => status === 1)
    const offered = chosen === 0 ? open.length : open.some(({ id }) => isSameId(id, chosen))
    return offered || !all.length ? chosen : ''
  }
  return {
    salerId: stillOpen(saved?.salerId, salespeople),
    storeId: stillOpen(saved?.storeId, shops),
    sourceTerminal: saved?.sourceTerminal ?? ''
  }
}

/** Today, and the month with today as its last day. */
export const figurePeriods = (now = dayjs()) => ({
  beginTime: now.startOf('day').toDate(),
  endTime: now.endOf('day').toDate(),
  beginTimeMonth: now.startOf('month').toDate(),
  endTimeMonth: now.endOf('day').toDate()
})

interface FiguresReply {
  todaySaleNumber?: Amount
  todaySumTrueAmount?: Amount
  thisMonthSumTrueAmount?: Amount
}

/** The figures as texts. What is missing is 0; what is no number throws, so that nobody reads a wrong figure. */
export function readFigures({ todaySaleNumber, todaySumTrueAmount, thisMonthSumTrueAmount }: FiguresReply) {
  const figure = (value: Amount) => new Decimal(value || 0)
  return {
    todaysaleNumber: figure(todaySaleNumber).toString(),
    todaysumTrueAmount: moneyText(figure(todaySumTrueAmount)),
    monthsumTrueAmount: moneyText(figure(thisMonthSumTrueAmount))
  }
}
