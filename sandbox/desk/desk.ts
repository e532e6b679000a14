/*
 * Draws the page where a person plays what surrounds the till: scanning codes, switching devices,
 * upsetting payments. A device control sends its action through tellDesk; the server then sends
 * the whole state to the listening pages, and showState redraws devices, papers and drawer from
 * it. The codes are fetched once at the start, while the log is fetched again every two seconds.
 */
import { onDesk, tellDesk } from '../host/line.ts'
import type { Trouble } from '../trouble.ts'
import type { DeskState, Mood, Moods } from './devices.ts'

const MOODS: Record<Mood, string> = {
  on: '正常',
  off: '关闭',
  slow: '很慢',
  refuses: '拒绝',
  silent: '不回应',
  vanishes: '打印中途断开'
}
const SWITCH: Mood[] = ['on', 'off']
const ANSWERS: Mood[] = ['on', 'slow', 'refuses', 'silent']
const PRINTER: Mood[] = ['on', 'off', 'slow', 'refuses', 'silent', 'vanishes']
/**
 * The keys are those of Moods, so the type check asks for a label as soon as a device is added
 * there. showState sends the same key back as the field to switch.
 */
const DEVICES: Record<keyof Moods, [name: string, moods: Mood[]]> = {
  ticketPrinter: ['蓝牙小票打印机', PRINTER],
  labelPrinter: ['蓝牙标签打印机（BLE）', PRINTER],
  usbPrinter: ['USB打印机', PRINTER],
  pcPrinter: ['电脑的打印机', ['on', 'vanishes']],
  scanGun: ['蓝牙扫码枪', ['off', ...ANSWERS]],
  bluetooth: ['平板的蓝牙', SWITCH],
  location: ['定位权限', SWITCH],
  camera: ['相机权限', SWITCH],
  album: ['相册权限', SWITCH],
  files: ['平板的图片和上传', ANSWERS],
  updates: ['平板的版本检查', ANSWERS]
}
/** What becomes of a payment tells the last digit. */
const PAYMENTS = [
  ['付款成功', '134567890123456781'],
  ['等待后成功', '134567890123456782'],
  ['等待后失败', '134567890123456783'],
  ['没有回应', '134567890123456784']
] as const

/** Links in the pictures of vouchers: see the README. */
const VOUCHERS = [
  ['50元 × 3', 'https://voucher.example/100200300401/'],
  ['200元', 'https://voucher.example/100200300402/'],
  ['已过期', 'https://voucher.example/100200300403/']
] as const

const PAYING = { path: 'WholesaleOrders.ac' }
const TROUBLES: [name: string, trouble: Trouble][] = [
  ['8秒后才答复', { ...PAYING, answersLate: 8000 }],
  ['断线，没有入账', { ...PAYING, lost: 'before' }],
  ['断线，已经入账', { ...PAYING, lost: 'after' }],
  ['商品已失效', { ...PAYING, refusal: 'goods' }],
  ['单据已被删除', { ...PAYING, refusal: 'deleted' }]
]
/**
 * The server takes this as a happening, not as one of the desk's actions, so no new state follows
 * it.
 */
const cause = (trouble: Trouble) =>
  fetch('/sandbox/desk/trouble', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(trouble)
  })

const byId = (id: string) => document.getElementById(id)!
/** In place of what stood there. */
function show(name: string, ...children: (Node | string)[]) {
  const place = byId(name)
  place.textContent = ''
  place.append(...children)
}
const time = (moment: number) => new Date(moment).toLocaleTimeString('zh-CN', { hour12: false })

function make<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  properties: Partial<HTMLElementTagNameMap[K]>,
  ...children: (Node | string)[]
) {
  const element = document.createElement(tag)
  // These are properties, not attributes, so onclick takes a function; Object.assign returns the
  // element, which lets append follow.
  Object.assign(element, properties).append(...children)
  return element
}
const scanButton = (name: string, code: string) =>
  make('button', { type: 'button', title: code, onclick: () => void tellDesk('scan', { code }) }, name)
const choice = (
  label: string,
  options: [value: string, text: string][],
  value: string,
  chosen: (value: string) => void
) => {
  const select = make('select', {}, ...options.map(([option, text]) => make('option', { value: option }, text)))
  // Works only once the options stand. Setting it from script fires no change event, so redrawing
  // the state sends no action back.
  select.value = value
  select.onchange = () => chosen(select.value)
  return make('label', {}, label, select)
}

type Goods = { name: string; goodsSn: string; barCode: string; skus: { name: string; code: string }[] }
async function showCodes() {
  const goods = (await (await fetch('/sandbox/desk/codes')).json()) as Goods[]
  const codes = (title: string, list: readonly (readonly [string, string])[]) =>
    make('details', { open: true }, make('summary', {}, title), ...list.map(([name, code]) => scanButton(name, code)))
  const rows = goods.map((one) => {
    const summary = make('summary', {}, `${one.name} ${one.goodsSn}`, scanButton('扫码', one.barCode))
    return make('details', {}, summary, ...one.skus.map(({ name, code }) => scanButton(name, code)))
  })
  show('codes', codes('顾客付款码', PAYMENTS), codes('抖音券', VOUCHERS), ...rows)
  byId('search').oninput = ({ target }) => {
    const wanted = (target as HTMLInputElement).value.trim()
    // Rows and goods share one order, so the index pairs them. The JSON holds the SKUs too: a
    // SKU's code finds its goods, and an empty search shows every row.
    rows.forEach((row, index) => (row.hidden = !JSON.stringify(goods[index]).includes(wanted)))
  }
}

const BASKETS = [
  ['放上一篮新的', 'new'],
  ['放回同一篮', 'same'],
  ['拿走', 'none']
] as const

function showState({ moods, papers, drawerOpened, printService, assistant }: DeskState) {
  // Mute wins over the port in the list below. A service without a port shows as ''; choosing ''
  // sends Number(''), which is 0, and the server stops the service for it, while '9100' would send
  // 9100 and start it there.
  const { port, isMute, ports } = printService
  show(
    'devices',
    ...Object.entries(DEVICES).map(([name, [label, known]]) =>
      choice(
        label,
        known.map((mood) => [mood, MOODS[mood]]),
        moods[name as keyof Moods],
        (mood) => void tellDesk('switch', { [name]: mood })
      )
    ),
    choice(
      '电脑的打印服务',
      [['', '关闭'], ...ports.map((each): [string, string] => [`${each}`, `端口 ${each}`]), ['mute', '不回应']],
      isMute ? 'mute' : `${port ?? ''}`,
      (chosen) =>
        void (chosen === 'mute' ? tellDesk('mutePrintService') : tellDesk('movePrintService', { port: Number(chosen) }))
    ),
    choice(
      '石雀扫描助手',
      (['on', 'off', 'slow'] as const).map((mood) => [mood, MOODS[mood]]),
      assistant.mood,
      (mood) => void tellDesk('turnAssistant', { mood: mood as typeof assistant.mood })
    ),
    make('p', {}, `读写器上有 ${assistant.onReader} 枚标签`),
    ...BASKETS.flatMap(([name, which]) => [
      make('button', { type: 'button', onclick: () => void tellDesk('putBasket', { which }) }, name),
      ' '
    ])
  )
  // The server keeps 40 papers, newest first, and an id names the picture to fetch. With none, the
  // first spread puts a sentence in their place.
  show(
    'papers',
    ...(papers.length ? [] : ['还没有打印过。']),
    ...papers.map(({ id, printer, time: moment, text }) =>
      make(
        'figure',
        {},
        make('figcaption', {}, printer, make('span', {}, time(moment))),
        make('img', { src: `/sandbox/desk/${id}.svg`, alt: text })
      )
    )
  )
  // The server puts each opening at the front, so the first is the latest; it is undefined while
  // the drawer has stayed shut.
  const [last] = drawerOpened
  byId('drawer').textContent = last ? `钱箱打开过 ${drawerOpened.length} 次，最近 ${time(last)}` : '钱箱还没有打开过'
}

async function showLog() {
  const records = (await (await fetch('/sandbox/log')).json()) as Record<string, string>[]
  // The last 60 records, turned round so that the end of the log stands on top.
  const rows = records.slice(-60).reverse()
  show(
    'log',
    ...rows.map(({ timestamp = '', topic, type, params, log, data }) =>
      make('li', {}, `${decodeURIComponent(timestamp).slice(-8)} ${topic ?? type ?? ''} ${params ?? log ?? data ?? ''}`)
    )
  )
}

// No first call of showState is needed: the server sends the state to a page as soon as it
// connects.
onDesk('state', showState)
void showCodes()
void showLog()
setInterval(showLog, 2000)
show(
  'troubles',
  ...TROUBLES.map(([name, trouble]) => make('button', { type: 'button', onclick: () => void cause(trouble) }, name))
)
byId('back').onclick = () => void tellDesk('pressBack')
byId('endSession').onclick = () => void fetch('/sandbox/endSession', { method: 'POST' })
