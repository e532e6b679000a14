import { defineConfig } from '@playwright/test'
import tests from '../playwright.config.ts'

/** What can't be tried in the oldest Chromium that the till promises, and why. */
const LEFT_OUT = {
  'a label is designed, turned': 'it doesn’t tell the test runner what large requests hold',
  'a tablet’s first ticket finds a printer': 'it never asks again for a part of the app that failed to load once',
  'a gap in the network leaves': 'the same: there the till offers a new start',
  'all reports, the documents of a day': 'it doesn’t tell of downloads',
  'crosses that are clicked one after another':
    'without a window it knows no mouse that hovers, which alone gets crosses',
  'the first start shows pictures': 'event streams count as requests: its network is never idle',
  'an unsold sale outlives reloads': 'the same',
  'nothing lies over the line to tap': 'the same',
  'though an input method makes words': 'it has none for the test runner to play'
}

export default defineConfig({
  ...tests,
  testDir: '.',
  grepInvert: Object.keys(LEFT_OUT).map((title) => new RegExp(title)),
  use: {
    ...tests.use,
    // The oldest Chromium's policies know no exception for the test runner.
    bypassCSP: true,
    launchOptions: { executablePath: process.env.CHROMIUM, args: ['--no-zygote', '--use-gl=swiftshader'] }
  }
})
