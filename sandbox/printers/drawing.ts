import JsBarcode from 'jsbarcode'
import QRCode from 'qrcode'
import { escaped } from '../pictures.ts'

/* What printers put on paper, drawn as SVG. Lengths are printer dots: 8 to the millimetre. */

/** Chinese characters take two columns. */
export const columnsOf = (text: string) => [...text].reduce((sum, sign) => sum + (sign > '~' ? 2 : 1), 0)

/** Text in a printer's font: a column is half as wide as the letters are high. */
export function drawText(x: number, y: number, text: string, size: number, scaleX = 1, isBold = false) {
  let left = 0
  const parts = (text.match(/ +|[!-~]+|[^ -~]+/g) ?? []).map((part) => {
    const width = (columnsOf(part) * size) / 2
    const drawn = part.trim()
      ? `<text x="${left}" textLength="${width}" lengthAdjust="spacingAndGlyphs">${escaped(part)}</text>`
      : ''
    left += width
    return drawn
  })
  const weight = isBold ? ' font-weight="bold"' : ''
  return `<g transform="translate(${x} ${y + size * 0.85}) scale(${scaleX} 1)" font-size="${size}"${weight}>${parts.join('')}</g>`
}

export function drawQrcode(x: number, y: number, text: string, cell: number, errorCorrectionLevel: 'Q' | 'M' = 'M') {
  const { size, data } = QRCode.create(text, { errorCorrectionLevel }).modules
  const cells = [...data].flatMap((isDark, index) =>
    isDark ? `M${index % size} ${Math.floor(index / size)}h1v1h-1z` : []
  )
  return { size: size * cell, drawn: `<path transform="translate(${x} ${y}) scale(${cell})" d="${cells.join('')}"/>` }
}

interface Bars {
  encodings?: { data: string }[]
}
/** Nothing when the symbology can't hold the code. */
export function drawBarcode(x: number, y: number, code: string, format: string, height: number, bar = 2) {
  const bars: Bars = {}
  JsBarcode(bars, code, { format, flat: true, valid: () => {} } as JsBarcode.Options)
  const data = bars.encodings?.[0]?.data ?? ''
  const lines = [...data.matchAll(/1+/g)].map(
    ({ index, 0: { length } }) => `M${index * bar} 0h${length * bar}v${height}h-${length * bar}z`
  )
  return { width: data.length * bar, drawn: `<path transform="translate(${x} ${y})" d="${lines.join('')}"/>` }
}

/** A sheet as a picture that can stand by itself. */
export const sheet = (width: number, height: number, drawn: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" font-family="'Noto Sans Mono CJK SC',monospace" xml:space="preserve">` +
  `<path fill="#fff" d="M0 0h${width}v${height}H0z"/>${drawn}</svg>`

/** What came out of a printer: to be read, and to be seen. */
export interface Paper {
  text: string
  picture: string
}
