/** A spoken word; scripts/voice.mjs says which. The durations in ms are for players that don't tell when they end. */
export interface AnnouncementClip {
  src: string
  duration_android: number
  duration_ios: number
}
const clip = (file: string | number, duration_android = 650, duration_ios = 840): AnnouncementClip => ({
  src: `media/${file}.mp3`,
  duration_android,
  duration_ios
})

const DIGITS = Array.from({ length: 10 }, (_, digit) => clip(digit, 550))
const zero = DIGITS[0]!
const one = DIGITS[1]!
const point = clip('o', 650, 800)
const ten = clip('a', 600, 800)
const hd = clip('b')
const td = clip('c')
const ttd = clip('d')
const hm = clip('e')
const yuan = clip('y')
const it = clip('it')
const get = clip('g', 1500, 1500)
const lot = clip('lot', 3800, 3800)

/** Stands for several payments in a queue of amounts. */
export const MANY_PAYMENTS_MARKER = -1

/** Units from the right: of the places in a group of four digits, and of the groups. */
const PLACES = [[], [ten], [hd], [td]]
const groupUnit = (index: number) => (index === 2 ? [hm] : index ? [ttd] : [])

/** 1 to 9999: 1005 is 一千零五, 110 is 一百一十. */
function readGroup(group: number) {
  const read: AnnouncementClip[] = []
  let skipped = false
  for (const [place, digit] of [...String(group)].reverse().entries()) {
    if (digit === '0') {
      skipped = read.length > 0
      continue
    }
    read.unshift(DIGITS[Number(digit)]!, ...PLACES[place]!, ...(skipped ? [zero] : []))
    skipped = false
  }
  return read
}

function readWhole(whole: number) {
  const read: AnnouncementClip[] = []
  let below = Infinity
  for (let index = 0, rest = whole; rest; index++, rest = Math.floor(rest / 10000)) {
    const group = rest % 10000
    if (!group) continue
    read.unshift(...readGroup(group), ...groupUnit(index), ...(below < 1000 ? [zero] : []))
    below = group
  }
  return read.length ? read : [zero]
}

/** What is said when an amount has been received: 支付到账 一百二十八 点 五 元. */
export function getArrayByNumber(amount: number): AnnouncementClip[] {
  if (amount === MANY_PAYMENTS_MARKER) return [lot]
  const [, whole, decimals] = /^(0|[1-9]\d*)(?:\.(\d*[1-9]))?$/.exec(String(amount)) ?? []
  if (!whole) return [zero]
  const read = readWhole(Number(whole))
  // 12 is 十二, though 112 is 一百一十二.
  if (read[0] === one && read[1] === ten) read.shift()
  return decimals
    ? [get, ...read, point, ...[...decimals].map((digit) => DIGITS[Number(digit)]!), yuan]
    : [get, ...read, yuan, it]
}
