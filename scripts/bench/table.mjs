// The list table with 10,000 rows in it; table.ts is the page.
import { SCREEN } from './till.mjs'

export async function measure({ browser, bare }) {
  const page = await browser.newPage(SCREEN)
  await page.goto(`${bare.url}/table.html`)
  const { onePageMore, longestFrame } = await page.evaluate(() => window.measureTable())
  await page.close()
  return [
    ['A table of 10,000 rows: one page more', onePageMore],
    ['  longest frame while it is scrolled', longestFrame, 'wanted: under 50 ms']
  ]
}
