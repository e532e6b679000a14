import type { App } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { attachHeicRecoveryToLazyload, disposeHeicRecovery, installHeicRecovery } from './heicRecovery'

vi.mock('heic-to/csp', () => ({
  isHeic: async (file: File) => (await file.text()) === 'heic',
  heicTo: async () => 'jpeg'
}))

const COAT = 'https://thumb.pictures.invalid/coat.jpg'
const files: Record<string, string> = { [COAT]: 'heic', 'https://thumb.pictures.invalid/text.jpg': 'text' }
const fetched = vi.fn(async (address: string) => new Response(files[address], { status: files[address] ? 200 : 404 }))

const failed = vi.fn()
function picture(src: string) {
  const image = document.createElement('img')
  image.src = src
  image.addEventListener('error', () => failed(image.src))
  document.body.append(image)
  return image
}
const fail = (...images: Element[]) => images.forEach((image) => image.dispatchEvent(new Event('error')))
const imagesDone = (...images: HTMLElement[]) =>
  vi.waitFor(() => images.forEach((image) => expect(image.dataset.heicRecovery).toMatch(/done|skip/)))

beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.stubGlobal('fetch', fetched)
  fetched.mockClear()
  failed.mockClear()
  let made = 0
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => `blob:jpeg-${++made}`)
  installHeicRecovery()
  return disposeHeicRecovery
})

test('a HEIC picture is fetched and converted once for all who show it', async () => {
  const images = [picture(COAT), picture(COAT)]
  fail(...images)
  await imagesDone(...images)
  const later = picture(COAT)
  fail(later)
  await imagesDone(later)
  expect([...images, later].map(({ src }) => src)).toEqual(Array(3).fill('blob:jpeg-1'))
  expect(fetched).toHaveBeenCalledOnce()
  expect(failed).not.toHaveBeenCalled()
})

test('what cannot be recovered fails as it always did', async () => {
  const elsewhere = picture('https://elsewhere.test/coat.heic')
  fail(elsewhere)
  expect(failed).toHaveBeenCalledOnce()
  const images = ['text', 'missing'].map((name) => picture(`https://thumb.pictures.invalid/${name}.jpg`))
  fail(...images)
  expect(failed).toHaveBeenCalledOnce()
  await imagesDone(...images)
  expect(failed).toHaveBeenCalledTimes(3)
  fail(images[0]!)
  expect(fetched).toHaveBeenCalledTimes(2)
})

test('an element that shows another picture meanwhile keeps that one', async () => {
  const image = picture(COAT)
  fail(image)
  image.src = 'https://elsewhere.test/shoe.jpg'
  await imagesDone(image)
  expect(image.src).toBe('https://elsewhere.test/shoe.jpg')

  image.src = COAT
  fail(image)
  await vi.waitFor(() => expect(image.src).toMatch('blob:'))
})

test('the lazy loader hears of a failure only when there is no JPEG', async () => {
  const loader = { elRenderer: vi.fn(), $emit: vi.fn() }
  const original = loader.elRenderer
  attachHeicRecoveryToLazyload({ config: { globalProperties: { $Lazyload: loader } } } as unknown as App)
  const listeners = [COAT, 'https://thumb.pictures.invalid/text.jpg'].map((src) => ({
    el: picture('data:,loading'),
    src,
    state: { error: true, loaded: false, rendered: false }
  }))
  for (const listener of listeners) loader.elRenderer(listener, 'error', false)
  expect(original).not.toHaveBeenCalled()
  await imagesDone(...listeners.map(({ el }) => el))
  expect(listeners[0]).toMatchObject({ el: { src: 'blob:jpeg-1' }, state: { error: false, loaded: true } })
  expect(loader.$emit).toHaveBeenCalledWith('loaded', listeners[0], false)
  expect(original.mock.calls).toEqual([[listeners[1], 'error', false]])
})
