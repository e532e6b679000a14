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
      settings: { disableErrorCapturing: true }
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
