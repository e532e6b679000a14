import { AsyncLocalStorage } from 'node:async_hooks'
import { vi } from 'vitest'
import { watch } from 'vue'
import { on } from '@/core/base/events'
import * as messages from '@/core/base/messages'
import { randomNumbers } from '@/test/carts'
import type { Trouble } from '../../sandbox/trouble.ts'

/*
 * Pages that come and go over one storage and one backend, and people who do things by dice. What a page has begun ends
 * with it: after a reload no reply reaches it and no timer of its own goes off.
 */

export interface TestPage {
  /** As `core/base/kept/windows.ts` names it. */
  window: string
  isOpen: boolean
  isSignedIn: boolean
  /** Told when their login ends: the answers that people and requests wait for. */
  waiting: Set<() => void>
}
const pages: TestPage[] = []
const running = new AsyncLocalStorage<TestPage | undefined>()
let windows = 0

export function newPage(): TestPage {
  const page = { window: `window ${++windows}`, isOpen: true, isSignedIn: true, waiting: new Set<() => void>() }
  pages.push(page)
  return page
}
export const inPage = <T>(page: TestPage | undefined, work: () => T) => running.run(page, work)
on('signedOut', () => {
  const page = running.getStore()
  if (!page) return
  page.window = `window ${++windows}`
  page.isSignedIn = false
  for (const leave of page.waiting) leave()
  page.waiting.clear()
})

/** In place of `core/base/kept/windows.ts`. */
export const pageWindows = {
  thisWindow: () => running.getStore()?.window ?? '',
  openWindows: async () => (id?: string) => pages.some(({ window, isOpen }) => isOpen && window === id)
}

/** A request, and its way back to the page that has sent it. */
export function answerToPage<T>(ask: () => Promise<T>, arrived = (_reply: T) => {}): Promise<T> {
  const page = running.getStore()
  if (!page) return ask()
  return new Promise((resolve, reject) => {
    const fail = () => reject(new Error('canceled'))
    if (!page.isSignedIn) return fail()
    page.waiting.add(fail)
    const heard =
      <What>(tell: (what: What) => void) =>
      (what: What) => {
        if (page.waiting.delete(fail) && page.isOpen) tell(what)
      }
    const take = (reply: T) => {
      arrived(reply)
      resolve(reply)
    }
    running.run(undefined, ask).then(heard(take), heard(reject))
  })
}

/** People take their time; false when they have signed out meanwhile. */
export const thinking = (ms: number) =>
  new Promise<boolean>((resolve) => {
    const leave = () => resolve(false)
    const waiting = running.getStore()?.waiting.add(leave)
    setTimeout(() => {
      waiting?.delete(leave)
      resolve(true)
    }, ms)
  })

/** Somebody answers what the till asks. What ends meanwhile takes its question along, as it does on the screen. */
export function answerQuestions(answer: (question: messages.Question) => Promise<boolean>) {
  vi.spyOn(messages, 'confirmed').mockImplementation((question) => {
    const page = running.getStore()
    const { holds = () => true, backAgrees = false } = question
    return new Promise((resolve, reject) => {
      const leave = () => page?.isOpen !== false && resolve(backAgrees)
      const stop = watch(holds, (isStill) => isStill || leave(), { flush: 'sync', immediate: true })
      void answer(question).then(resolve, reject).finally(stop)
    })
  })
}

/** With simulated time: what a page has started doesn't outlive it. */
export function tieTimersToPages() {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const start = globalThis[name] as unknown as (callback: () => void, ms?: number) => never
    vi.stubGlobal(name, (callback: () => void, ms?: number) => {
      const page = running.getStore()
      return start(() => void (page?.isOpen !== false && running.run(page, callback)), ms)
    })
  }
}

/** What a bad network does to a request. */
export const BAD_NETWORK: Trouble[] = [
  { answersLate: 3000 },
  { arrivesLate: 800 },
  { lost: 'before' },
  { lost: 'after' },
  { lost: 'after', answersLate: 2000 }
]

export function dice(seed: number) {
  const random = randomNumbers(seed)
  const whole = (below: number) => Math.floor(random() * below)
  return {
    /** From 0 up to, not including, the number. */
    whole,
    oneIn: (times: number) => whole(times) === 0,
    oneOf: <T>(list: readonly T[]) => list[whole(list.length)]!
  }
}
