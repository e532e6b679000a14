/** Outlines of what the shop sells, on a square of 120. */
const SHAPES: Record<string, string> = {
  tee: 'M42 22 20 36l9 19 10-5v52h42V50l10 5 9-19-22-14q-18 13-36 0z',
  shirt: 'M44 18 24 29l-9 56 14 2 8-36v52h46V51l8 36 14-2-9-56-20-11-16 14z',
  coat: 'M44 14 24 26l-9 58 14 2 7-34v56h22V36h4v72h22V52l7 34 14-2-9-58-20-12-16 12z',
  trousers: 'M38 16h44l8 90H69l-9-60-9 60H30z',
  skirt: 'M44 24h32l20 72q-36 11-72 0z',
  dress: 'M46 14q2 20 14 20t14-20l10 6-8 30 18 50q-34 11-68 0l18-50-8-30z',
  shoe: 'M18 88V54q16 6 27-7l22 18q33 3 35 23z M18 91h84v6H18z',
  boot: 'M36 18h27v48q31 5 33 27H36z M36 96h60v6H36z',
  bag: 'M24 50h72l7 52H17z M42 48q0-28 18-28t18 28h-7q0-20-11-20T49 48z',
  hat: 'M32 76q0-44 28-44t28 44q20 3 18 12H14q-2-9 18-12z',
  sock: 'M44 16h28v44L50 96q-9 10-20 2-8-8 0-17l14-19z'
}

export const escaped = (text: string) => text.replace(/[<>&"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

const goods = (shape: string, color: string) =>
  `<path fill="#f3f5f7" d="M0 0h120v120H0z"/><path fill="#${color}" stroke="#0002" d="${shape}"/>`

const text = (word: string, size: number, x: number, y: number) =>
  `<text x="${x}" y="${y}" fill="#fff" font-family="sans-serif" font-size="${size}" font-weight="600" ` +
  `text-anchor="middle" dominant-baseline="central">${escaped(word)}</text>`

/** A word on its colour; where there is room, below three pieces. */
const poster = (word: string, color: string, width: number, height: number) => {
  const ground = `<path fill="#${color}" d="M0 0h${width}v${height}H0z"/>`
  if (width < 400) return ground + text(word, width / (word.length + 1), width / 2, height / 2)
  const size = Math.min(height / 2, width / 3.4)
  const pieces = Object.entries({ tee: '#fff', dress: '#ffb648', coat: '#1a2332' }).map(([name, fill], place) => {
    const [x, y] = [width / 2 + (place - 1.5) * size, height * 0.4 - size / 2]
    return `<path transform="translate(${x},${y}) scale(${size / 120})" fill="${fill}" d="${SHAPES[name]}"/>`
  })
  return ground + pieces.join('') + text(word, height / 9, width / 2, height * 0.75)
}

/**
 * Draws what the name of the file says: "tee-e05a47.svg" is a red T-shirt, and any other word is written on its colour,
 * "新品-0a7c72-960x540.svg" on a surface of that size.
 */
export function picture(path: string) {
  const [, name = '', color = '999999', width = '120', height = '120'] =
    /([^/]+)-([0-9a-f]{6})(?:-(\d+)x(\d+))?\.svg$/.exec(path) ?? []
  const drawing = SHAPES[name] ? goods(SHAPES[name], color) : poster(name, color, Number(width), Number(height))
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${drawing}</svg>`
}
