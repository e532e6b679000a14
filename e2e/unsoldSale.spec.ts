/*
 * Builds one sale with an uncoded item, a promotion gift and a changed warehouse, then checks that
 * its full text comes back after each interruption. The text shown before a reload is the
 * yardstick: restored accepts the offer to resume and compares the sale with it. The steps depend
 * on each other, since rest replaces whole once an item is removed and must then survive an
 * unfinished checkout and two changes of login.
 */
import { CASHIER, expect, fillLogin, menu, OWNER, scan, signIn, test } from './fixtures'

test('an unsold sale outlives reloads and lost logins to the cent, and belongs to its cashier', async ({ page }) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const sale = page.locator('.sale')
  const total = page.locator('footer', { hasText: '合计' }).first()
  const question = page.getByRole('dialog').filter({ hasText: '存在未出售的单据' })
  const restored = async (as: string) => {
    await question.getByRole('button', { name: '恢复' }).click()
    // The expected text was read with innerText, so the comparison has to read it the same way;
    // textContent would also include hidden text.
    await expect(sale).toHaveText(as, { useInnerText: true })
  }
  const loseLogin = async (next: string) => {
    // The session ends behind the page's back, so it takes the scan that follows to bring up the
    // dialog about the lost login.
    await page.request.post('/sandbox/endSession')
    await scan(page, 'nobody-knows')
    await page.getByRole('dialog').filter({ hasText: '登录已失效' }).getByRole('button').click()
    await fillLogin(page, next)
    await button('同意并登录').click()
    await menu(page, '收银').click()
  }

  await signIn(page)
  await menu(page, '收银').click()
  await expect(sale).toContainText('散客')
  await button('无商品收银').click()
  for (const key of '12.34') await button(key).click()
  await button('添加为无码商品').click()
  // Two pairs bring a third as a gift.
  await scan(page, 'S1025')
  await expect(total).toContainText('41.34')
  await scan(page, 'S1025')
  await page.locator('.promotion').click()
  await page.getByRole('button', { name: '棉袜买二送一' }).click()
  await sale.getByRole('button', { name: '赠品' }).click()
  await page.locator('.van-stepper__plus').click()
  await button('确定').click()
  await expect(total).toContainText('合计 4')
  await button('春熙店仓').click()
  await button('万象店仓').click()
  await expect(sale).toContainText('万象店仓')
  // 12.34 + 2 × 29.00 = 70.34: the count is 4, but the gift adds nothing.
  await expect(total).toContainText('70.34')
  // Answers still on their way could change the sale after its text is taken.
  await page.waitForLoadState('networkidle')

  const whole = await sale.innerText()
  await page.reload()
  await restored(whole)
  // What the customer has put away doesn't come back, however soon the page is gone.
  await sale.locator('.cross').last().click()
  const rest = await sale.innerText()
  await page.reload()
  await restored(rest)
  await button('结算').click()
  await expect(
    page.getByText('完成收银').or(page.locator('footer').getByRole('button', { name: '收银', exact: true }))
  ).toBeVisible()
  await page.reload()
  await restored(rest)

  await loseLogin(CASHIER)
  await scan(page, 'S1025')
  await expect(total).toContainText('合计 1')
  // A hidden dialog also passes when it hasn't come up yet, so the cashier's own scan is awaited
  // first.
  await expect(question).toBeHidden()
  await loseLogin(OWNER)
  await restored(rest)
})
