/** Vue draws a record that bears its mark as an element of the page, with all that this can do. */
const withoutMark = (key: string, value: unknown) => (key.startsWith('__v_') ? undefined : value)
/** Characters may also be written as their codes. */
const MAY_BEAR_MARK = /__v_|\\u00/

const isRow = (entry: unknown) => typeof entry === 'object' && entry !== null && !Array.isArray(entry)

/**
 * A list that begins with a record holds records only: a null or a stray text among them would stop whoever reads it.
 * What begins with a text or a number is a list of these, or a pair such as a key and its record: each place counts.
 */
function keepRows(value: unknown) {
  if (typeof value !== 'object' || value === null) return value
  const record = value as Record<string, unknown>
  for (const key of Object.keys(record)) record[key] = keepRows(record[key])
  if (!Array.isArray(value)) return value
  const first = value.find((entry) => entry !== null)
  return first === undefined || isRow(first) ? value.filter(isRow) : value
}

/**
 * Reads JSON text, wherever it comes from: replies, remote files, settings, storage. What it holds is only ever shown as
 * text, and what can't be read among the rows of a list is left out.
 */
export const parseJson = (text: string): unknown =>
  keepRows(JSON.parse(text, MAY_BEAR_MARK.test(text) ? withoutMark : undefined))

/** What a JSON text holds; one that can't be read counts as absent, like null. */
export function fromJson<T>(text: unknown): T | undefined {
  try {
    return (parseJson(String(text)) ?? undefined) as T | undefined
  } catch {
    return undefined
  }
}

/** A text about this device, kept as it is; old versions stored a missing one as "null". */
export const plainText = (text?: string | null) => (!text || text === 'null' ? '' : text)

/** True when the text holds a character outside the basic multilingual plane, as emoji are. */
export const containsEmoji = (text: string) => /[\uD800-\uDBFF][\uDC00-\uDFFF]/.test(text)

/** A mobile number; with any kind given, a landline. */
export const isPhoneNumber = (text: string, kind?: string) => (kind ? /^0?\d{8,10}$/ : /^1[3-9]\d{9}$/).test(text)

const PAYMENT_CODE = /1[0-5]\d{16}|(?:2[5-9]|30)\d{14,22}/
/** The code on a customer's phone that pays. */
export const isPaymentCode = (text: string) => text.match(PAYMENT_CODE)?.[0] === text
/** What a log may hold of a scanned text: scanner guns add letters of their own, and two codes may come as one. */
export const scannedForLog = (text: string) => (PAYMENT_CODE.test(text) ? `${text.length}位` : text)

export const removeControlChars = (text: string) => text.replace(/[\b\f\n\r\t]/g, '')

/** 8 to 20 characters without white space. */
export const isValidPassword = (text: string) => /^\S{8,20}$/.test(text)

/** A valid password with an upper-case and a lower-case letter, a digit and a symbol. */
export const isStrongPassword = (text: string) =>
  isValidPassword(text) && [/[A-Z]/, /[a-z]/, /\d/, /[^A-Za-z0-9]/].every((kind) => kind.test(text))

/** What a failure says, whether or not it is an Error: plugins fail with records and with bare texts. */
export const messageOf = (failure: unknown) =>
  String((failure as Partial<Error> | null | undefined)?.message ?? failure ?? '')
