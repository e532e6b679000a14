import type * as HappyDom from 'happy-dom'
import { populateGlobal, type Environment } from 'vitest/runtime'
import { BUNDLES } from './bundles'

/** The page that unit tests run in. */
export default {
  name: 'browser',
  viteEnvironment: 'client',
  async setup(global) {
    const { GlobalWindow } = (await import(/* @vite-ignore */ BUNDLES['happy-dom/lib/index.js'])) as typeof HappyDom
    const page = new GlobalWindow({
      url: 'http://localhost:3000',
      console: global.console,
      // Left to itself, it names the machine that the tests run on: on Windows that is a PC.
      settings: { disableErrorCapturing: true, navigator: { userAgent: 'Linux' } }
    })
    const additionalKeys = [
      'AbortController',
      'AbortSignal',
      'FormData',
      'Headers',
      'MessagePort',
      'Request',
      'Response'
    ]
    // Newer Nodes have some of their own, which would stay.
    for (const storage of ['localStorage', 'sessionStorage']) delete global[storage]
    const { keys, originals } = populateGlobal(global, page, {
      bindFunctions: true,
      additionalKeys: [...additionalKeys, 'URL', 'URLSearchParams', 'fetch']
    })
    return {
      async teardown() {
        await page.happyDOM.abort()
        for (const key of keys) delete global[key]
        for (const [key, value] of originals) global[key] = value
      }
    }
  }
} satisfies Environment
