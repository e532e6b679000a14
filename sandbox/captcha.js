// The sliding captcha's service: whoever drags the handle to the end has passed.
;(() => {
  // Base 36 gives digits and small letters; slice(2) drops the leading "0.", so 0.5, which is
  // "0.i", becomes "i".
  const text = () => Math.random().toString(36).slice(2)
  const pass = () => ({ sessionId: text(), sig: text(), token: text() })

  function init({ renderTo, success, fail }) {
    const area = document.getElementById(renderTo)
    // Pages whose policy refuses inline styles take them from a script all the same.
    const box = (css, text = '') => {
      const element = document.createElement('div')
      element.style.cssText = css
      element.textContent = text
      return element
    }
    const track = box(
      `position: relative; height: 48px; margin: 24px 0; overflow: hidden; border-radius: 8px; background: #e3e8ef;
      color: #55617a; line-height: 48px; text-align: center; user-select: none`,
      '请按住滑块，拖动到最右边'
    )
    const trail = box('position: absolute; top: 0; bottom: 0; left: 0; background: #0f9d58')
    const handle = box(
      `position: absolute; top: 0; left: 0; width: 56px; height: 48px; border-radius: 8px; background: #0b66e4;
      color: #fff; cursor: grab; touch-action: none`,
      '››'
    )
    handle.setAttribute('role', 'slider')
    handle.setAttribute('aria-label', '滑块')
    track.append(trail, handle)
    area.textContent = ''
    area.append(track)
    // Measured at each call, so the end follows the track's width: 356 px less the handle's 56
    // gives 300.
    const end = () => track.clientWidth - handle.clientWidth
    const place = (left) => {
      handle.style.left = `${left}px`
      trail.style.width = `${left}px`
    }

    let start
    handle.addEventListener('pointerdown', ({ pointerId, clientX }) => {
      // Capture keeps the moves coming when the pointer leaves the handle, and its loss is what
      // ends the drag below.
      handle.setPointerCapture(pointerId)
      start = clientX
    })
    handle.addEventListener('pointermove', ({ clientX }) => {
      // Without a start this is mere hovering. With start 20 and end 300, clientX 10 gives 0 and
      // 400 gives 300.
      if (start !== undefined) place(Math.min(Math.max(clientX - start, 0), end()))
    })
    // Comes on release and on a cancelled pointer alike, so where the handle stands decides, not
    // how the drag ended.
    handle.addEventListener('lostpointercapture', () => {
      start = undefined
      if (handle.offsetLeft >= end()) return success(pass())
      place(0)
      fail('released too early')
    })
    return { reset: () => place(0) }
  }

  window.AWSC = { use: (kind, ready) => ready({ init }) }
})()
