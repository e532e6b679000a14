import { attempt } from 'es-toolkit'
import type * as Library from 'heic-to/csp'
import type { App } from 'vue'
import { isOnPictureService } from '@/core/base/pictures'
import stylesheet from './heicRecovery.css?url'

/*
 * Some stored pictures are HEIC files, which few web views can show. When such a picture fails to load, its JPEG takes
 * its place. The library that makes it loads with the first failure.
 */

/** What the mobile kit's lazy image loader knows of a picture. */
interface LazyListener {
  el: Element | null
  src: string
  state: { error: boolean; loaded: boolean; rendered: boolean }
}
interface LazyLoader {
  elRenderer(listener: LazyListener, state: string, cached: boolean): void
  $emit(event: string, listener: LazyListener, cached: boolean): void
}

/** Pictures that wait for a JPEG, by address. */
const queue = new Map<string, Set<HTMLImageElement>>()
const converted = new Map<string, string>()
let converter: Promise<typeof Library> | undefined
let running = false
/** Failures that the lazy loader hasn't been told of yet. */
const lazyListeners = new WeakMap<Element, LazyListener>()
let lazy: { loader: LazyLoader; render: LazyLoader['elRenderer'] } | undefined

const cut = (text: string) => {
  const longest = text.startsWith('blob:') ? 80 : 140
  return text.length > longest ? `${text.slice(0, longest)}…` : text
}
const note = (step: string, ...details: unknown[]) =>
  console.info('[HEIC-RECOVERY]', step, ...details.map((detail) => cut(String(detail))))

/** Nothing for a picture without an address, or with one that can't be read. */
const sourceOf = (image: HTMLImageElement) => {
  const source = lazyListeners.get(image)?.src ?? (image.currentSrc || image.src)
  return source ? attempt(() => new URL(source, location.href).href)[1] : null
}

function settle(image: HTMLImageElement, state: 'done' | 'skip') {
  image.dataset.heicRecovery = state
  image.classList.remove('heic-recovery-loading')
  const listener = lazyListeners.get(image)
  lazyListeners.delete(image)
  return listener
}

function show(image: HTMLImageElement, jpeg: string) {
  image.src = jpeg
  const listener = settle(image, 'done')
  if (!listener) return
  Object.assign(listener.state, { error: false, loaded: true, rendered: true })
  lazy?.loader.$emit('loaded', listener, false)
}

/** Passes the error on that was held back while a JPEG might still have come. */
function skip(image: HTMLImageElement) {
  const listener = settle(image, 'skip')
  if (listener) lazy?.render(listener, 'error', false)
  else image.dispatchEvent(new Event('error'))
}

async function toJpeg(address: string, { heicTo, isHeic }: typeof Library) {
  try {
    const reply = await fetch(address)
    if (!reply.ok) return note('no picture', reply.status, address)
    const blob = await reply.blob()
    const probe = new File([blob], 'probe.heic', { type: blob.type || 'image/heic' })
    if (!/heic|heif/.test(blob.type) && !(await isHeic(probe))) return note('not HEIC', address)
    const jpeg = URL.createObjectURL(await heicTo({ blob, type: 'image/jpeg', quality: 0.85 }))
    converted.set(address, jpeg)
    note('converted', address, jpeg)
    return jpeg
  } catch (error) {
    note('failed', error, address)
  }
}

/** One address after another, also those that are queued meanwhile. */
async function flush() {
  if (running) return
  running = true
  const library = await (converter ??= import('heic-to/csp')).catch((error: unknown) => note('no library', error))
  for (const [address, images] of queue) {
    const jpeg = library && (converted.get(address) ?? (await toJpeg(address, library)))
    queue.delete(address)
    for (const image of images) {
      // Lists use their elements again: this one may wait for another picture by now, or show it.
      if (image.dataset.heicOriginalSrc !== address) continue
      if (sourceOf(image) !== address) settle(image, 'done')
      else if (jpeg) show(image, jpeg)
      else skip(image)
    }
  }
  running = false
}

/** True when the picture waits for its JPEG, so that nobody else need hear of its failure. */
function recover(image: HTMLImageElement) {
  const address = sourceOf(image)
  const { heicRecovery, heicOriginalSrc } = image.dataset
  // An element that has shown this picture as JPEG, and another one since, needs the JPEG again.
  if (heicOriginalSrc === address && heicRecovery !== 'done') return heicRecovery === 'pending'
  if (!address || !isOnPictureService(address)) return false
  Object.assign(image.dataset, { heicRecovery: 'pending', heicOriginalSrc: address })
  image.classList.add('heic-recovery-loading')
  queue.set(address, (queue.get(address) ?? new Set()).add(image))
  note('queued', address)
  void flush()
  return true
}

function onError(event: Event) {
  if (event.target instanceof HTMLImageElement && recover(event.target)) event.stopImmediatePropagation()
}

let installed = false
export function installHeicRecovery() {
  if (installed) return
  installed = true
  if (!document.getElementById('heic-recovery-style')) {
    // A file: strict content security policies refuse inline styles.
    const style = document.createElement('link')
    Object.assign(style, { id: 'heic-recovery-style', rel: 'stylesheet', href: stylesheet })
    document.head.append(style)
  }
  // The errors of images go down to them, and not up again.
  document.addEventListener('error', onError, true)
  window.addEventListener('pagehide', disposeHeicRecovery)
}

/** Lazily loaded pictures don't show the loader's error picture while their JPEG is being made. */
export function attachHeicRecoveryToLazyload(app: App) {
  const loader = app.config.globalProperties.$Lazyload as unknown as LazyLoader | undefined
  if (!loader || lazy) return
  const render = loader.elRenderer.bind(loader)
  lazy = { loader, render }
  loader.elRenderer = (listener, state, cached) => {
    if (state === 'error' && listener.el instanceof HTMLImageElement) {
      lazyListeners.set(listener.el, listener)
      if (recover(listener.el)) return
      lazyListeners.delete(listener.el)
    }
    render(listener, state, cached)
  }
}

export function disposeHeicRecovery() {
  if (lazy) lazy.loader.elRenderer = lazy.render
  lazy = converter = undefined
  document.removeEventListener('error', onError, true)
  window.removeEventListener('pagehide', disposeHeicRecovery)
  converted.forEach((jpeg) => URL.revokeObjectURL(jpeg))
  converted.clear()
  queue.clear()
  installed = running = false
}
