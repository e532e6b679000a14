// A sale and a count in WebKit, by plain WebDriver requests: no test runner drives the one that Debian has.
import assert from 'node:assert/strict'
import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'
import { setTimeout as delay } from 'node:timers/promises'
import { startSandbox } from '../sandbox/server.ts'
import { OWNER, PASSWORD } from './fixtures.ts'

const SWEATER = '6900000220016'
/** Between two keys of a person, in ms. */
const BY_HAND = 60
/** Long enough for a machine that has much else to do. */
const PATIENCE = 60_000

/**
 * Holds each child process so that the end of the script can kill it, also after a failure.
 */
const started: ChildProcess[] = []
/**
 * The fourth stream, descriptor 3, is a pipe to this process; Xvfb writes its display number
 * there. The other three are ignored, so a child's own messages don't show up.
 */
function start(command: string, args: string[], env = {}) {
  const child = spawn(command, args, { env: { ...process.env, ...env }, stdio: ['ignore', 'ignore', 'ignore', 'pipe'] })
  started.push(child)
  return child
}
/**
 * Port 0 lets the system choose. The listener is closed again before the number is returned, so
 * that the driver can take the port.
 */
async function freePort() {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}

/** Tries until it works: screens take their time. */
async function patiently<T>(work: () => Promise<T>): Promise<T> {
  // The pause is the loop's step, so it comes only between attempts. The deadline is looked at
  // after a failure: the work runs at least once, a running attempt isn't cut short, and the last
  // error is the one thrown.
  for (const end = Date.now() + PATIENCE; ; await delay(100))
    try {
      return await work()
    } catch (error) {
      if (Date.now() > end) throw error
    }
}

async function openBrowser() {
  const screen = start('Xvfb', ['-displayfd', '3', '-screen', '0', '1400x1000x24'])
  // Waiting for the number also makes sure that the screen exists before the driver starts. It
  // arrives with a line break, which is trimmed below.
  const [display] = await once(screen.stdio[3]!, 'data')
  const port = await freePort()
  start('WebKitWebDriver', [`--port=${port}`], { DISPLAY: `:${String(display).trim()}` })
  const ask = async <T>(method: string, path: string, body?: object): Promise<T> => {
    const request = { method, body: body && JSON.stringify(body) }
    const { value } = await (await fetch(`http://127.0.0.1:${port}/session${path}`, request)).json()
    // WebDriver wraps results and errors alike in value. Throwing here is what lets patiently try
    // a failed command again.
    if (value?.error) throw new Error(`${value.error}: ${value.message}`)
    return value
  }
  // The driver may not listen yet, and a refused connection makes fetch throw, so the first
  // request is repeated until a session exists.
  const { sessionId } = await patiently(() => ask<{ sessionId: string }>('POST', '', { capabilities: {} }))
  // Callers give paths within the session; an empty path means the session itself, which is how it
  // is deleted at the end.
  return <T = void>(method: string, path: string, body?: object) => ask<T>(method, `/${sessionId}${path}`, body)
}

const sandbox = await startSandbox({ dist: process.env.DIST, isPacked: false })
const browser = await openBrowser()
/**
 * The script is the body of a function and finds args in arguments. An element it returns arrives
 * here as a reference, which can be passed back as an argument of a later script.
 */
const run = <T>(script: string, ...args: unknown[]) => browser<T>('POST', '/execute/sync', { script, args })
const act = (source: { type: string; actions: object[] }) =>
  browser('POST', '/actions', { actions: [{ id: source.type, ...source }] })

/** The last that can be seen of those; with a text, the one that says just this. */
const find = (selector: string, text?: string) =>
  patiently(async () => {
    // All white space is dropped before comparing, so the wanted text must be given without any.
    // Elements that aren't rendered have no client rects and are passed over.
    const found = await run<object | null>(
      `const says = (element) => element.innerText.replace(/\\s+/g, '')
      const [selector, text] = arguments
      return [...document.querySelectorAll(selector)]
        .filter((element) => element.getClientRects().length && (text == null || says(element) === text)).pop() ?? null`,
      selector,
      text
    )
    // A missing element has to throw, or patiently would take null for a result.
    assert(found, `${selector} ${text ?? ''} isn't there`)
    return found
  })
/** Where its middle is, once it has come to rest there and nothing lies over it. */
const reach = (element: object) =>
  patiently(async () => {
    // A box at x 100 with a width of 51 has its middle at 125.5, rounded to 126. The element found
    // at that point may be a descendant; anything else there, or a point outside the window, gives
    // null.
    const place = () =>
      run<number[] | null>(
        `const { x, y, width, height } = arguments[0].getBoundingClientRect()
        const middle = [Math.round(x + width / 2), Math.round(y + height / 2)]
        return arguments[0].contains(document.elementFromPoint(...middle)) ? middle : null`,
        element
      )
    // The entries are awaited in order, so the second place is measured at least 50 ms after the
    // first. A difference means that it still moves, and the whole attempt starts over.
    const [before, after] = [await place(), await delay(50).then(place)]
    assert(after)
    assert.deepEqual(before, after)
    return after
  })
async function tap(selector: string, text?: string) {
  const [x, y] = await reach(await find(selector, text))
  // The coordinates are relative to the window's visible area, which is both what reach measures
  // and what pointerMove takes by default.
  await act({
    type: 'pointer',
    actions: [
      { type: 'pointerMove', x, y },
      { type: 'pointerDown', button: 0 },
      { type: 'pause', duration: BY_HAND },
      { type: 'pointerUp', button: 0 }
    ]
  })
}
/**
 * The keys go to whatever has the focus, so a tap on the field must come first.
 */
const type = (text: string) =>
  act({
    type: 'key',
    actions: [...text].flatMap((value) => [
      { type: 'keyDown', value },
      { type: 'keyUp', value },
      { type: 'pause', duration: BY_HAND }
    ])
  })
/** The desk's gun: the driver's own keys are slower than one on a busy machine. */
const scan = (code: string) =>
  run(
    `void fetch('/sandbox/desk/scan', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ code: arguments[0] })
    })`,
    code
  )
const shows = (selector: string, text: string) =>
  patiently(async () => {
    // Fields count by their value, other elements by their text, and all matches are joined with
    // blanks. The check below looks for a part of that, not for the whole.
    const shown = await run<string>(
      `return [...document.querySelectorAll(arguments[0])].map((one) => one.value ?? one.innerText).join(' ')`,
      selector
    )
    assert(shown.includes(text), `${selector} shows ${shown} instead of ${text}`)
  })
/**
 * Nothing is cleared here: the tap alone must make the new text replace the old. If a field with 1
 * kept it, typing 3 would give 13, which shows accepts because it contains 3; only the exact
 * comparison at the end notices.
 */
async function typeOver(selector: string, text: string) {
  await tap(selector)
  await type(text)
  await shows(selector, text)
  assert.equal(await run(`return document.activeElement.value`), text)
}

async function work() {
  // Local storage belongs to an origin, so a page of the sandbox has to be open before the entries
  // can be set, and they must be there before the app itself loads.
  await browser('POST', '/url', { url: `${sandbox.url}/sandbox/` })
  await run(`localStorage.splashScreen = localStorage.cancleShowScanTable = 'true'
    localStorage.adLastTime = JSON.stringify({ time: Date.now() + 86400000, count: 0 })`)
  await browser('POST', '/window/rect', { width: 1300, height: 900 })
  await browser('POST', '/url', { url: `${sandbox.url}/?device=pc` })
  await tap('[placeholder="账号/手机号"]')
  await type(OWNER)
  await tap('[placeholder=密码]')
  await type(PASSWORD)
  await tap('button', '登录')
  await tap('button', '同意并登录')

  await tap('nav button', '收银')
  await find('.goods-panel button', '更多')
  await tap('[aria-label=搜索商品]')
  await scan(SWEATER)
  await shows('.cart-list', '×1')
  // The focused field must be empty after the scan: the code may not be left standing in it.
  assert.equal(await run(`return document.activeElement.value`), '')
  await tap('.cart-list .edit')
  await typeOver('[aria-label=折扣] input', '80')
  await typeOver('.van-stepper input', '3')
  await tap('button', '选好了')
  // Three pieces at 103.20 each, the price after the discount of 80, make 309.60.
  await shows('.sale > footer', '309.60')
  await tap('button', '结算')
  await tap('footer button', '收银')
  await tap('button', '完成收银')
  await find('*', '收银记账成功！')
  await tap('button', '返回收银')

  await tap('nav button', '商品')
  await tap('button', '库存盘点')
  await tap('button', '新增盘点单')
  // A drop-down whose list is still on its way closes again.
  while (
    !(await run(`return [...document.querySelectorAll('[role=option]')].some((one) => one.getClientRects().length)`))
  ) {
    await tap('.editor .el-select')
    await delay(3000)
  }
  await tap('[role=option]', '春熙店-春熙店仓')
  await scan(SWEATER)
  await typeOver('.editor .lh-table__row input', '12')
  // Leaves the field, so that the next tap enters it anew: 3 has to replace 12, not make 123 of
  // it.
  await tap('.editor .foot')
  await typeOver('.editor .lh-table__row input', '3')
  // The blank after the number keeps 3 from matching the start of 30 or 35.
  await shows('.editor .foot b', '3 ')
  // Whoever counts on after a scan types a new number.
  await scan(SWEATER)
  // The scan adds one piece to the 3 typed before.
  await shows('.editor .foot b', '4 ')
  await typeOver('.editor .lh-table__row input', '2')
}

try {
  await work()
  console.info('WebKit: fine')
} catch (error) {
  console.error(error)
  // Setting the code instead of exiting at once lets the screenshot and the cleanup below still
  // run.
  process.exitCode = 1
  if (process.env.SHOT) {
    const { writeFileSync } = await import('node:fs')
    writeFileSync(process.env.SHOT, Buffer.from(await browser<string>('GET', '/screenshot'), 'base64'))
  }
} finally {
  // A session that can't be closed, perhaps because the driver is gone, must not keep the
  // processes and the sandbox from being stopped.
  await browser('DELETE', '').catch(() => {})
  started.forEach((child) => child.kill())
  await sandbox.close()
}
