import { defineConfig } from '@playwright/test'

export default defineConfig({
  testDir: 'e2e',
  outputDir: `test-results/${process.pid}`,
  fullyParallel: true,
  workers: process.env.CI ? 6 : undefined,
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
    launchOptions: { executablePath: process.env.CHROMIUM || undefined }
  }
})
