import type { ServerReply } from '@/core/base/backend/reply'
import type { Id } from '@/core/base/ids'

export type { Id, ServerReply }

/** A list of a record. One without entries may come as null. */
export type Listed<T> = T[] | null

/** One page of a list; pages count from 1. */
export interface RowsPage<T> {
  page: number
  /** Number of pages. */
  total: number
  /** Number of rows in all. */
  records: number
  rows: Listed<T>
}

export interface OptionListPage<T> {
  currentPage: number
  totalPage: number
  totalCount: number
  optionList: Listed<T>
}

/** What a list to choose from holds: people, shops, accounts. */
export interface ListOption {
  val: Id
  text: string
  /** 1 while it is in use. */
  status?: number
}

/** What a list is asked for by. */
export interface PageQuery {
  page?: number
  pageSize?: number
  /** Sort field. */
  sidx?: string
  sord?: 'asc' | 'desc' | ''
}

export interface SearchQuery extends PageQuery {
  searchKey?: string
}

/** A setting of the company or of a user; records are kept as JSON text. */
export interface ConfigEntry {
  configKey: string
  configValue?: string | number | null
  /** Of a user's setting: 2 for this app, 3 for the last print shop and the last sale's member. */
  device?: number
  userId?: Id
  cid?: Id
}

/** The answer of name checks. */
export interface NameCheck {
  isValid: boolean
}

/** A reply that puts its keys beside statusCode. */
export type ReplyWith<T> = ServerReply & Partial<T>
