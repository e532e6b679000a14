/*
 * What a scanner gun types isn't always what the code holds: some guns send Chinese text as single bytes, some as the
 * decimal numbers of its characters. Each step leaves alone what it doesn't recognise.
 */

/** The typed characters; Shift, Tab and the like are no part of the code. */
export const filterScanKeys = (keys: string[]) => keys.filter((key) => /^.$/u.test(key))

/** Every character fits into a byte and one of them is no ASCII: these are bytes, not text. */
const isLatin1ByteString = (text: string) => !/[\u0100-\uffff]/.test(text) && /[\u0080-\u00ff]/.test(text)

function redecodeScanBytes(text: string) {
  const bytes = Uint8Array.from(text, (character) => character.charCodeAt(0))
  for (const encoding of ['utf-8', 'gbk'])
    try {
      return new TextDecoder(encoding, { fatal: true }).decode(bytes)
    } catch {
      // Not in this encoding.
    }
  return text
}

/** Chinese characters written as their code points, five digits each: 2001320320 is 中你. */
function decodeCodePointDigits(digits: string) {
  const points = /^(\d{5}){2,}$/.test(digits) ? digits.match(/\d{5}/g)!.map(Number) : []
  return points.length && points.every((point) => point >= 0x4e00 && point <= 0x9fff)
    ? String.fromCharCode(...points)
    : undefined
}

/** Each part between hyphens is told by itself. */
const restoreCodePointSegments = (text: string) =>
  text
    .split('-')
    .map((segment) => decodeCodePointDigits(segment) ?? segment)
    .join('-')

/** The code that the keys of one burst stand for. */
export function decodeScan(keys: string[]) {
  const typed = filterScanKeys(keys).join('')
  return restoreCodePointSegments(isLatin1ByteString(typed) ? redecodeScanBytes(typed) : typed)
}
