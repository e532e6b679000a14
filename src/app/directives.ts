import { debounce } from 'es-toolkit'
import type { Directive, DirectiveBinding } from 'vue'
import { showAlert } from '@/core/base/messages'

type Text = string | undefined
const fullTexts = new WeakMap<HTMLElement, Text>()
const keepText = (cell: HTMLElement, { value }: DirectiveBinding<Text>) => void fullTexts.set(cell, value)

/** Shows all of a shortened text when it is tapped: the one given, or the one that stands there. */
export const showMore: Directive<HTMLElement, Text> = {
  created(cell, binding) {
    keepText(cell, binding)
    const show = () => showAlert(fullTexts.get(cell) || cell.innerText.replace(/[\n\r\t]/g, ''))
    cell.addEventListener('click', debounce(show, 200))
  },
  updated: keepText
}

interface ScrollTip {
  /** Selector of the container. */
  scrollDom: string
  /** The container scrolls sideways. */
  horizon?: boolean
}

/** The last stretch counts as the end, in px. */
const NEAR_END = 50
const endings = new WeakMap<HTMLElement, () => void>()
const unfollow = (tip: HTMLElement) => endings.get(tip)?.()

function follow(tip: HTMLElement, { value }: DirectiveBinding<ScrollTip | undefined>) {
  unfollow(tip)
  const container = value && document.querySelector(value.scrollDom)
  if (!container) return
  const update = () => {
    const rest = value.horizon
      ? container.scrollWidth - container.scrollLeft - container.clientWidth
      : container.scrollHeight - container.scrollTop - container.clientHeight
    const visibility = rest > NEAR_END ? '' : 'hidden'
    if (tip.style.visibility !== visibility) tip.style.visibility = visibility
  }
  update()
  // Scroll events don't bubble, but they can be caught on their way down.
  document.addEventListener('scroll', update, true)
  // Lists fill up later, and tabs change.
  const content = new MutationObserver(update)
  content.observe(container, { childList: true, subtree: true, attributeFilter: ['style'] })
  endings.set(tip, () => {
    document.removeEventListener('scroll', update, true)
    content.disconnect()
  })
}

/** Shows a hint such as "上滑查看更多" for as long as a container has more to show. */
export const showScrollTip: Directive<HTMLElement, ScrollTip | undefined> = {
  mounted: follow,
  updated: follow,
  beforeUnmount: unfollow
}

type Handler = (() => void) | undefined
const HOLD = 1000
/** A finger never rests quite still, in px. */
const STILL = 10
const handlers = new WeakMap<HTMLElement, Handler>()
const keepHandler = (held: HTMLElement, { value }: DirectiveBinding<Handler>) => void handlers.set(held, value)

/**
 * A press that lasts a second: <button v-touch:hold="edit" @click="choose">. What follows it when the finger leaves is
 * no tap. Without a handler there is nothing to hold.
 */
export const touch: Directive<HTMLElement, Handler, string, 'hold'> = {
  created(element, binding) {
    keepHandler(element, binding)
    let timer: ReturnType<typeof setTimeout> | undefined
    let begun = { x: 0, y: 0 }
    let wasHeld = false
    const end = () => {
      clearTimeout(timer)
      timer = undefined
    }
    element.addEventListener('pointerdown', ({ button, clientX: x, clientY: y }) => {
      end()
      wasHeld = false
      if (button || !handlers.get(element)) return
      begun = { x, y }
      timer = setTimeout(() => {
        end()
        wasHeld = true
        handlers.get(element)?.()
      }, HOLD)
    })
    element.addEventListener('pointermove', ({ clientX, clientY }) => {
      if (Math.hypot(clientX - begun.x, clientY - begun.y) > STILL) end()
    })
    for (const name of ['pointerup', 'pointercancel', 'pointerleave']) element.addEventListener(name, end)
    // The web view's own long press would mark the text or open a menu.
    for (const name of ['-webkit-touch-callout', '-webkit-user-select', 'user-select'])
      element.style.setProperty(name, 'none')
    element.addEventListener('contextmenu', (event) => (timer || wasHeld) && event.preventDefault())
    element.addEventListener(
      'click',
      (event) => {
        if (wasHeld) event.stopImmediatePropagation()
        wasHeld = false
      },
      true
    )
  },
  updated: keepHandler
}
