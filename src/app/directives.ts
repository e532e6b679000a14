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
  /** It scrolls sideways. */
  horizon?: boolean
}

/** The last stretch counts as the end, in px. */
const NEAR_END = 50
const followers = new WeakMap<HTMLElement, () => void>()

function unfollow(tip: HTMLElement) {
  const follower = followers.get(tip)
  if (follower) document.removeEventListener('scroll', follower, true)
}

function follow(tip: HTMLElement, { value }: DirectiveBinding<ScrollTip | undefined>) {
  unfollow(tip)
  const container = value && document.querySelector(value.scrollDom)
  if (!container) return
  const update = () => {
    const rest = value.horizon
      ? container.scrollWidth - container.scrollLeft - container.clientWidth
      : container.scrollHeight - container.scrollTop - container.clientHeight
    tip.style.visibility = rest > NEAR_END ? '' : 'hidden'
  }
  update()
  followers.set(tip, update)
  // Scroll events don't bubble, but they can be caught on their way down.
  document.addEventListener('scroll', update, true)
}

/** Shows a hint such as "上滑查看更多" for as long as a container has more to show. */
export const showScrollTip: Directive<HTMLElement, ScrollTip | undefined> = {
  mounted: follow,
  updated: follow,
  beforeUnmount: unfollow
}
