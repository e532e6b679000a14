import { pictureData } from '../pictureStore.ts'
import { columnsOf, drawBarcode, drawQrcode, drawText, sheet, type Paper } from './drawing.ts'

const GAP = 16
const ROW_END = 26

type Argument = string | number
interface Drawn {
  svg: string
  text?: string
}

/** Texts turn about their own corner, clockwise, as the printer does it. */
const turned = (x: number, y: number, rotation: number, svg: string) =>
  rotation ? `<g transform="rotate(${rotation} ${x} ${y})">${svg}</g>` : svg

/** The commands of a label printer as far as labels use them, with their arguments in the printer's order. */
const DRAW: Record<string, (...values: never[]) => Drawn> = {
  BLOCK(
    x: number,
    y: number,
    width: number,
    height: number,
    font: string,
    rotation: number,
    scale: number,
    _: number,
    space: number,
    align: number,
    text: string
  ) {
    const size = (font.includes('16') ? 16 : 24) * scale
    const fits = Math.max(1, Math.floor((width / size) * 2))
    const rows = text.match(/./gu)?.reduce<string[]>(
      (lines, sign) => {
        if (columnsOf(lines.at(-1) + sign) > fits) lines.push('')
        lines[lines.length - 1] += sign
        return lines
      },
      ['']
    )
    const left = (row: string) => x + ((width - (columnsOf(row) * size) / 2) * [0, 0, 1, 2][align]!) / 2
    const visible = rows?.slice(0, Math.max(1, Math.floor((height + space) / (size + space)))) ?? []
    const svg = visible.map((row, index) => drawText(left(row), y + index * (size + space), row, size)).join('')
    return { text, svg: turned(x, y, rotation, svg) }
  },
  BARCODE(
    x: number,
    y: number,
    type: string,
    height: number,
    readable: number,
    rotation: number,
    narrow: number,
    _: number,
    code: string
  ) {
    const { width, drawn } = drawBarcode(x, y, code, type === '128' ? 'CODE128' : type, height, narrow)
    const digits = readable ? drawText(x + (width - code.length * 12) / 2, y + height + 2, code, ROW_END - 2) : ''
    return { text: `‖${code}‖`, svg: turned(x, y, rotation, drawn + digits) }
  },
  QRCODE(x: number, y: number, level: 'Q' | 'M', cell: number, _mode: string, rotation: number, text: string) {
    return { text: `[${text}]`, svg: turned(x, y, rotation, drawQrcode(x, y, text, cell, level).drawn) }
  },
  PUTBMP(x: number, y: number, address: string, width: number, height: number, rotation: number) {
    const image = `<image x="${x}" y="${y}" width="${width}" height="${height}" preserveAspectRatio="none" href="${pictureData(address)}"/>`
    return { svg: turned(x, y, rotation, image) }
  }
}

export function readLabels(commands: string): Paper {
  const labels: { width: number; height: number; drawn: Drawn[]; copies: number }[] = []
  let size = [320, 240] as [number, number]
  let drawn: Drawn[] = []
  for (const line of commands.split('\r\n')) {
    const [, name = '', rest = ''] = /^(\w+) ?(.*)$/.exec(line) ?? []
    if (name === 'SIZE') size = [...rest.matchAll(/[\d.]+/g)].map(([mm]) => Number(mm) * 8) as typeof size
    if (name === 'CLS') drawn = []
    if (name === 'PRINT') labels.push({ width: size[0], height: size[1], drawn, copies: Number(rest.split(',')[1]) })
    const draw = DRAW[name] as ((...values: Argument[]) => Drawn) | undefined
    if (draw) drawn.push(draw(...(JSON.parse(`[${rest}]`) as Argument[])))
  }

  const width = Math.max(...labels.map((label) => label.width))
  let y = 0
  const pictures = labels.map((label) => {
    const top = y
    y += label.height + ROW_END + GAP
    return (
      `<svg y="${top}" width="${label.width}" height="${label.height}">${label.drawn.map(({ svg }) => svg).join('')}</svg>` +
      `<path fill="#e3e8ef" d="M0 ${top + label.height}h${width}v${ROW_END + GAP}h-${width}z"/>` +
      drawText(8, top + label.height + GAP / 2, `× ${label.copies}`, ROW_END)
    )
  })
  return {
    text: labels
      .map(({ drawn: parts, copies }) => `${parts.map(({ text }) => text ?? '').join(' ')} × ${copies}`)
      .join('\n'),
    picture: sheet(width, y, pictures.join(''))
  }
}
