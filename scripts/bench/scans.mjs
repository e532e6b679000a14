// How long the till works on a scanned piece.

/**
 * Runs in the page: tells how long the till works on what a reply or a press has brought. A scan has ended when its
 * pieces are counted and its row stands whole within the list.
 */
export function watchWork(scans) {
  const median = (numbers) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]
  const turn = () =>
    new Promise((resolve) => {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = resolve
      port2.postMessage(0)
    })
  let frameBegun = 0
  // What scrolls on its own accord does so at the beginning of the next frame.
  document.addEventListener('scroll', () => (frameBegun ||= performance.now()), true)

  /** From here until it is on the screen, less the waits for the next frame. */
  async function work(begun, isShown = () => true) {
    await turn()
    void document.body.offsetHeight
    let worked = performance.now() - begun
    do {
      frameBegun = 0
      const now = await new Promise((resolve) => requestAnimationFrame(() => resolve(performance.now())))
      void document.body.offsetHeight
      worked += performance.now() - (frameBegun || now)
      // Painting waits for the graphics, which here are the processor's.
      await turn()
    } while (!isShown())
    return worked
  }

  const pieces = () => Number(document.querySelector(scans.pieces).innerText)
  /** The row of the piece that came last can be read. */
  function isRowShown() {
    const row = document.querySelector(scans.row)?.getBoundingClientRect()
    const list = document.querySelector(scans.list).getBoundingClientRect()
    return Boolean(row) && row.top >= list.top && row.bottom <= list.bottom + 1
  }

  let replied
  const { open } = XMLHttpRequest.prototype
  XMLHttpRequest.prototype.open = function (method, url, ...rest) {
    // Registered before the app's own listener, and so called before it.
    if (url.includes(scans.request))
      this.addEventListener('loadend', () => {
        const before = pieces()
        replied?.(work(performance.now(), () => pieces() > before && isRowShown()))
      })
    return open.call(this, method, url, ...rest)
  }

  window.register = {
    median,
    scan(code) {
      const reply = new Promise((resolve) => (replied = resolve))
      const timeStamp = { value: performance.now() }
      for (const key of [...code, 'Enter']) {
        const press = new KeyboardEvent('keydown', { key, keyCode: key === 'Enter' ? 13 : 0, cancelable: true })
        // However busy this machine is, the gun is quick.
        window.dispatchEvent(Object.defineProperty(press, 'timeStamp', timeStamp))
      }
      return reply
    },
    /** Until so many pieces have come by their tags: the longest that one reply of them took. */
    async basket(count) {
      const works = []
      replied = (reply) => works.push(reply)
      while (pieces() !== count) await new Promise((resolve) => setTimeout(resolve, 20))
      replied = undefined
      return Math.max(...(await Promise.all(works)))
    },
    async press(find, runs) {
      const times = []
      for (let run = 0; run < runs; run++) {
        const begun = performance.now()
        find().click()
        times.push(await work(begun))
      }
      return median(times)
    }
  }
}

/** Scans one label after the other, and tells what the middle one took. */
export const scanAll = (page, labels) =>
  page.evaluate(async (codes) => {
    const times = []
    for (const code of codes) times.push(await window.register.scan(code))
    return window.register.median(times)
  }, labels)
