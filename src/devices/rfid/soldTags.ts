import { readStored, writeStored } from '@/core/base/kept/storage'

/* Pieces that this till has sold: their bag may still lie on the reader when the next customer's are read. */

/** By then it's gone. What has come back at another till can be sold here again. */
const HOUR = 3600_000

interface Sold {
  unicode: string
  /** Of the sale. */
  sn: string
  time: number
}

const held = () => {
  const all = readStored<Sold[]>('soldTags')
  return Array.isArray(all) ? all.filter(({ time }) => Date.now() - time < HOUR) : []
}
function keep(sold: Sold[]) {
  try {
    writeStored('soldTags', sold)
  } catch {
    // A full storage is no reason to stop a sale.
  }
}

export const noteSold = (sn: string, unicodes: string[]) =>
  keep([...held(), ...unicodes.map((unicode) => ({ unicode, sn, time: Date.now() }))])
/** By their own codes, or all of a sale. */
export const noteBack = (what: string[]) =>
  keep(held().filter(({ unicode, sn }) => !what.includes(unicode) && !what.includes(sn)))
export const soldPieces = () => held().map(({ unicode }) => unicode)
