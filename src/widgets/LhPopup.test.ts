import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, KeepAlive, nextTick, ref, shallowRef, type VNode } from 'vue'
import { DialogBackStack } from '@/core/base/pages/dialogStack'
import BottomPopup from './BottomPopup.vue'
import LhPopup from './LhPopup.vue'

/** A screen with one popup, and what the popup told it. */
async function screenWith(type: 'popup' | 'dialog', letsGo = () => true) {
  const visible = ref(true)
  const told: boolean[] = []
  const change = (shown: boolean) => {
    told.push(shown)
    if (letsGo()) visible.value = shown
  }
  const screen = mount(() => h(LhPopup, { type, visible: visible.value, 'onUpdate:visible': change }))
  await nextTick()
  return { screen, visible, told }
}

/** True when a popup took the press, so that the page stays. */
const pressBack = async () => {
  const taken = Boolean(DialogBackStack.popDialogHandler())
  await nextTick()
  return taken
}

test('the back button closes the latest first, tells its screen once, and then leaves the page', async () => {
  const first = await screenWith('popup')
  const second = await screenWith('dialog')

  expect(await pressBack()).toBe(true)
  expect([first.told, second.told]).toEqual([[], [false]])
  expect(await pressBack()).toBe(true)
  expect([first.told, second.told]).toEqual([[false], [false]])
  expect(await pressBack()).toBe(false)
})

test('a popup that was closed or removed by its screen takes no press', async () => {
  const closed = await screenWith('popup')
  const removed = await screenWith('popup')
  closed.visible.value = false
  removed.screen.unmount()
  await nextTick()
  expect(await pressBack()).toBe(false)
})

test('a popup that its screen keeps open takes the next press too', async () => {
  const answers = [false, true]
  const { told } = await screenWith('popup', () => answers.shift()!)
  expect([await pressBack(), await pressBack(), await pressBack()]).toEqual([true, true, false])
  expect(told).toEqual([false, false])
})

test('only the topmost shows its buttons', async () => {
  const screens = [await screenWith('popup'), await screenWith('popup'), await screenWith('dialog')]
  const [, middle, last] = screens
  const covered = () => screens.map(({ screen }) => screen.find('[data-covered]').exists())
  expect(covered()).toEqual([true, true, false])
  middle!.visible.value = false
  await nextTick()
  expect(covered()).toEqual([true, false, false])
  last!.visible.value = false
  await nextTick()
  await nextTick()
  expect(covered()).toEqual([false, false, false])
  for (const { screen } of screens) screen.unmount()
})

test('a field that comes later than its popup gets the focus, unless somebody has gone elsewhere meanwhile', async () => {
  for (const goesOn of [false, true]) {
    const isThere = ref(false)
    const content = () => [h('button'), isThere.value && h('input', { autofocus: true })]
    const popup = mount(() => h(LhPopup, { visible: true }, content), { attachTo: document.body })
    await vi.waitFor(() => expect(document.activeElement?.getAttribute('role')).toBe('dialog'))
    if (goesOn) popup.find('button').element.focus()
    isThere.value = true
    await nextTick()
    await nextTick()
    expect(document.activeElement?.tagName).toBe(goesOn ? 'BUTTON' : 'INPUT')
    popup.unmount()
  }
})

test.each([
  ['popup', () => h(LhPopup, { visible: true, teleport: 'body', class: 'late' })],
  ['sheet', () => h(BottomPopup, { show: true, class: 'late' })]
])('a %s that comes when its page has been left opens there, and not over the next one', async (_, late) => {
  const isThere = ref(false)
  const pageWith = (content: () => VNode | false) => ({
    render: () => h('div', { class: 'popupteleport' }, [content()])
  })
  const left = pageWith(() => isThere.value && late())
  const next = pageWith(() => h(LhPopup, { visible: true, class: 'own' }))
  const page = shallowRef(left)
  const app = mount({ render: () => h(KeepAlive, null, [h(page.value)]) }, { attachTo: document.body })
  const goTo = async (to: typeof left) => {
    page.value = to
    await nextTick()
    await nextTick()
  }
  const shown = () => document.querySelector<HTMLElement>('.late')
  await goTo(next)
  isThere.value = true
  await nextTick()
  await nextTick()
  expect(shown()).toBe(null)
  expect(document.querySelector('.own[data-covered]')).toBe(null)
  await goTo(left)
  expect(shown()?.style.display).toBe('')
  app.unmount()
})
