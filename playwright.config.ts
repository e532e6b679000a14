import { defineConfig } from '@playwright/test'

export default defineConfig({
  testDir: 'e2e',
  outputDir: process.env.RESULTS || 'test-results',
  fullyParallel: true,
  workers: '100%',
  // Long enough for a machine that has much else to do.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  // What only fails the first time is listed as flaky.
  retries: process.env.CI ? 2 : 0,
  reporter: [['list']],
  use: {
    viewport: { width: 1280, height: 800 },
    locale: 'zh-CN',
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: process.env.CHROMIUM || undefined,
      // Each page lives for seconds: neither code compiled for speed nor processes for each service pay off.
      args: [
        '--js-flags=--no-opt --no-maglev --single-threaded-gc',
        '--in-process-gpu',
        '--enable-features=NetworkServiceInProcess2'
      ]
    }
  }
})
