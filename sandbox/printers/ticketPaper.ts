import { columnsOf, drawQrcode, drawText, sheet, type Paper } from './drawing.ts'

/** Dots of a line of text, and of a column. */
const LINE = 32
const COLUMN = 12
const PAPERS = [32, 48, 64, 80]

const ESC = 0x1b
const GS = 0x1d
/** Bytes after the two that name a command; QR codes tell their own length. */
const LENGTHS: Record<string, number> = {
  'ESC @': 0,
  'ESC !': 1,
  'ESC E': 1,
  'ESC a': 1,
  'ESC d': 1,
  'ESC C': 1,
  'ESC R': 1,
  'ESC t': 1,
  'GS V': 1
}

interface Row {
  align: number
  text: string
  wide: number
  high: number
  bold: boolean
  qrcode?: string
  /** Feeds to the end of a sheet of so many lines. */
  sheet?: number
}

/** Reads the commands of a ticket printer as far as tickets use them. */
function readRows(bytes: Buffer): Row[] {
  const rows: Row[] = []
  const style = { align: 0, wide: 1, high: 1, bold: false }
  let qrcode = ''
  let sheetLines = 0
  let text: number[] = []
  const feed = () => {
    rows.push({ ...style, text: new TextDecoder('gb18030').decode(Uint8Array.from(text)) })
    text = []
  }
  const run: Record<string, (argument: number) => void> = {
    'ESC @': () => Object.assign(style, { align: 0, wide: 1, high: 1, bold: false }),
    'ESC !': (mode) => Object.assign(style, { wide: mode & 0x20 ? 2 : 1, high: mode & 0x10 ? 2 : 1 }),
    'ESC E': (on) => (style.bold = on === 1),
    'ESC C': (lines) => (sheetLines = lines),
    'ESC a': (align) => (style.align = align),
    'ESC d': (lines) => Array.from({ length: lines }, feed)
  }

  for (let at = 0; at < bytes.length; at++) {
    const byte = bytes[at]!
    if (byte === 0x0a) feed()
    else if (byte === 0x0c) rows.push({ ...style, text: '', sheet: sheetLines })
    else if (byte !== ESC && byte !== GS) text.push(byte)
    else if (bytes.toString('latin1', at, at + 3) === '\x1d(k') {
      const length = bytes.readUInt16LE(at + 3)
      const action = bytes[at + 6]
      if (action === 0x50) qrcode = bytes.toString('utf8', at + 8, at + 5 + length)
      if (action === 0x51) rows.push({ ...style, text: '', qrcode })
      at += 4 + length
    } else {
      const name = `${byte === ESC ? 'ESC' : 'GS'} ${String.fromCharCode(bytes[at + 1]!)}`
      const length = LENGTHS[name]
      if (length === undefined) throw new Error(`The ticket printer doesn't know ${name}`)
      run[name]?.(bytes[at + 2]!)
      at += 1 + length
    }
  }
  return rows
}

export function readTicket(bytes: Buffer): Paper {
  const rows = readRows(bytes)
  const widest = Math.max(...rows.map(({ text, wide }) => columnsOf(text) * wide))
  const width = (PAPERS.find((columns) => columns >= widest) ?? widest) * COLUMN
  const margin = COLUMN * 2
  let y = margin
  const drawn = rows.map(({ text, qrcode, sheet: lines, align, wide, high, bold }) => {
    const left = (taken: number) => margin + ((width - taken) * align) / 2
    if (qrcode) {
      const { size } = drawQrcode(0, 0, qrcode, 6)
      y += size + LINE / 2
      return drawQrcode(left(size), y - size - LINE / 4, qrcode, 6).drawn
    }
    if (lines) {
      y = margin + Math.ceil((y - margin) / (lines * LINE)) * lines * LINE
      return ''
    }
    y += LINE * high
    const size = COLUMN * 2 * high
    return drawText(left(columnsOf(text) * COLUMN * wide), y - LINE * high, text, size, wide / high, bold)
  })
  return {
    text: rows
      .map(({ text, qrcode }) => (qrcode ? `[${qrcode}]` : text.trim()))
      .join('\n')
      .trim(),
    picture: sheet(width + margin * 2, y + margin, drawn.join(''))
  }
}
