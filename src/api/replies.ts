export type { ServerReply } from '@/core/base/request'

/** Ids and codes arrive as numbers or texts: compare them as texts. */
export type Id = number | string

/** One page of a list; pages count from 1. */
export interface RowsPage<T> {
  page: number
  /** Number of pages. */
  total: number
  /** Number of rows in all. */
  records: number
  rows: T[]
}

export interface OptionListPage<T> {
  currentPage: number
  totalPage: number
  totalCount: number
  optionList: T[]
}

/** The answer of name checks. */
export interface NameCheck {
  isValid: boolean
}
