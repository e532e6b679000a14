import type { Locator, Page } from '@playwright/test'
import { expect, hideScanTable, menu, press, rest, scan, shopOf, signIn, test } from './fixtures'

const TEE_S = '6900000010013'
const TEE_M = '6900000010020'

test.beforeEach(hideScanTable)

async function type(field: Locator, digit: string) {
  await field.click()
  await field.pressSequentially(digit)
  // A gun types as quickly.
  await rest(field.page(), 100)
}
const add = (page: Page, what: string) => page.getByRole('button', { name: what }).first().click()
const choose = async (page: Page, label: string) => {
  await page.locator('.editor label', { hasText: label }).locator('.el-select').click()
  await page.getByRole('option', { name: '春熙店-春熙店仓', exact: true }).click()
}

const editors: Record<string, (page: Page) => Promise<unknown>> = {
  async cart(page) {
    await menu(page, '收银').click()
    await expect(page.getByText('库存：').first()).toBeVisible()
    await scan(page, TEE_S)
    await page.locator('.cart-list .edit').click()
  },
  async stocktake(page) {
    await menu(page, '商品').click()
    await press(page, '库存盘点')
    await add(page, '新增盘点单')
    await choose(page, '选择仓库')
    await scan(page, TEE_S)
  },
  async purchase(page) {
    await menu(page, '商品').click()
    await press(page, '采购入库')
    await add(page, '新增采购入库')
    await choose(page, '选择仓库')
    await scan(page, TEE_S)
  },
  async freeReturn(page) {
    await menu(page, '收银').click()
    await add(page, '快捷菜单')
    await page.getByText('新增退换货单').click()
    await scan(page, TEE_S)
  }
}

for (const [name, open] of Object.entries(editors))
  test(`after a scan, the next quantity that is typed is a new one: ${name}`, async ({ page }) => {
    await signIn(page)
    await open(page)
    const quantity = page.locator('.van-stepper__input:visible').last()
    await expect(quantity).toHaveValue('1')
    await type(quantity, '2')
    await scan(page, TEE_S)
    await expect(quantity).toHaveValue('3')
    await type(quantity, '2')
    await expect(quantity).toHaveValue('2')
    await scan(page, TEE_M)
    await rest(page, 300)
    const same =
      name === 'cart'
        ? quantity
        : page.locator('.lh-table__row:visible', { hasText: 'S' }).locator('.van-stepper__input')
    await type(same.last(), '4')
    await expect(same.last()).toHaveValue('4')
    await type(same.last(), '5')
    await expect(same.last()).toHaveValue(/^(45|54)$/)
    // Without a tap, the next number is for no row.
    await scan(page, TEE_M)
    await expect(same.last()).not.toBeFocused()
    await page.keyboard.type('6')
    await rest(page, 100)
    await expect(same.last()).toHaveValue(/^(45|54)$/)
  })

/** How often Tab is pressed on the way from one line's quantity to that of the next. */
for (const [name, tabs] of Object.entries({ stocktake: 1, purchase: 4, freeReturn: 4 }))
  test(`Tab goes from one typed number to the next, and an Enter on the way changes nothing: ${name}`, async ({
    page
  }) => {
    await signIn(page)
    await editors[name]!(page)
    await scan(page, TEE_M)
    const quantities = page.locator('.van-stepper__input:visible')
    await expect(quantities).toHaveCount(2)
    await quantities.first().click()
    const way = Array.from({ length: tabs }, () => ['Tab', 'Enter']).flat()
    for (const key of ['2', ...way, '3', 'Enter']) await page.keyboard.press(key, { delay: 100 })
    await expect(quantities.first()).toHaveValue('2')
    await expect(quantities.last()).toHaveValue('3')
    await expect(quantities).toHaveCount(2)
  })

test('in the sale form the discount goes on after a scan; after Enter each amount is another one', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
  await scan(page, '6900000220016')
  await press(page, '结算')
  const discount = page.getByRole('textbox', { name: '折扣' })
  // No browser drops down over 抹零 what was typed before.
  await expect(page.locator('input:not([autocomplete=off])')).toHaveCount(0)
  await type(discount, '8')
  await scan(page, TEE_M)
  // Longer than a digit has to come.
  await rest(page, 1200)
  await page.keyboard.type('5')
  await expect(discount).toHaveValue('85')
  await expect(page.locator('.line .amount')).toHaveText('109.65')
  // The first is too little.
  for (const [key, amount] of [
    ['Enter', '100'],
    ['Enter', '150'],
    ['Escape', '120']
  ] as const) {
    await page.keyboard.press(key)
    await rest(page, 500)
    await page.keyboard.type(amount, { delay: 100 })
    await expect(page.locator('.line .amount')).toHaveText(amount)
  }
})

test('Enter presses what Tab has led to, and pays nothing', async ({ page }) => {
  await signIn(page)
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
  await scan(page, '6900000220016')
  await press(page, '结算')
  const combination = page.getByRole('switch')
  const cancel = page.getByRole('button', { name: '取消', exact: true })
  async function tabTo(control: Locator) {
    await expect(control).toBeVisible()
    while (!(await control.evaluate((one) => one === document.activeElement))) await page.keyboard.press('Tab')
    await page.keyboard.press('Enter')
  }
  await tabTo(combination)
  await expect(combination).toHaveAttribute('aria-checked', 'true')
  await tabTo(cancel)
  await expect(cancel).toBeHidden()
  await expect(page.getByText('请确认收款已到账')).toBeHidden()
})

/** Typed over whatever lies there, by hand. */
const typeOver = (page: Page) => page.keyboard.type('7', { delay: 100 })

test('what is typed over a popup is no amount of a recharge, and Enter is for the popup', async ({ page, sandbox }) => {
  await signIn(page)
  const member = (await shopOf(page, sandbox)).members.find(({ clientName }) => clientName === '刘洋')!
  const before = member.principal
  await menu(page, '会员').click()
  await page.getByText('刘洋').click()
  await press(page, '充值')
  await page.getByText('本次充值金额').click()
  // Two hands are as quick as a gun.
  await page.keyboard.type('300')
  await press(page, '收款方式如何设置？')
  await typeOver(page)
  await page.keyboard.press('Enter')
  await press(page, '我知道了')
  // An amount that has just been typed may have brought another offer: it has to be looked at.
  await rest(page, 500)
  await press(page, '充值')
  await expect(page.getByText('请确认收款已到账')).toBeVisible()
  await typeOver(page)
  await page.keyboard.press('Enter')
  await expect(page.getByText('充值成功')).toBeVisible()
  expect(member.principal).toBe(before + 30_000)
})

test('nor of a sale, whose last question stays until it is booked', async ({ page, sandbox }) => {
  await signIn(page)
  const { documents } = await shopOf(page, sandbox)
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
  await scan(page, 'S1025')
  await press(page, '结算')
  await press(page, '直接出售')
  const due = await page.locator('.line .amount').innerText()
  const title = page.locator('.popup-title:visible')
  for (const popup of ['收款方式如何设置？', /^收银员/, /^备注/]) {
    await page.getByRole('button', { name: popup }).click()
    // Away from any field of it.
    await title.click()
    await typeOver(page)
    await page.keyboard.press('Enter', { delay: 100 })
    await page.keyboard.press('Escape')
    await expect(title).toBeHidden()
    await expect(page.locator('.line .amount')).toHaveText(due)
  }
  await page.keyboard.press('Enter')
  const question = page.getByText('请确认收款已到账')
  await expect(question).toBeVisible()
  await typeOver(page)

  const path = 'approvalConfirmWholesaleOrders'
  await page.request.post('/sandbox/desk/trouble', { data: { path, refusal: 'goods' } })
  await page.keyboard.press('Enter')
  await expect(page.getByText('商品已失效')).toBeVisible()
  await expect(question).toBeHidden()

  await page.request.post('/sandbox/desk/trouble', { data: { path, answersLate: 3000 } })
  const count = documents.length
  await page.locator('.pay').click()
  await expect(question).toBeVisible()
  await page.evaluate(() => {
    const look = () => {
      const isCovered = [...document.querySelectorAll('.van-overlay')].some((one) => one.getClientRects().length)
      if (!isCovered) document.body.dataset.bare = ''
      requestAnimationFrame(look)
    }
    look()
  })
  await page.keyboard.press('Enter')
  await expect(page.getByText('正在提交...')).toBeVisible()
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  await expect(question).toBeVisible()
  await expect(page.getByText('收银记账成功！')).toBeVisible()
  await expect(question).toBeHidden()
  await expect(page.getByText('收款金额有变化')).toBeHidden()
  expect(await page.evaluate(() => 'bare' in document.body.dataset)).toBe(false)
  expect(documents.slice(count)).toMatchObject([{ due: Math.round(Number(due) * 100) }])
})

test.describe('with two thumbs', () => {
  test.use({ hasTouch: true })

  test('both keys of the keypad count, each once', async ({ page }) => {
    await signIn(page)
    await menu(page, '收银').click()
    await add(page, '无商品收银')
    const amount = page.getByRole('dialog').locator('.amount')
    const key = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true })
    const middle = async (name: string) => {
      const { x, y, width, height } = (await key(name).boundingBox())!
      return { x: x + width / 2, y: y + height / 2, id: Number(name) }
    }
    await expect(amount).toBeVisible()
    await rest(page, 500)
    const [one, two] = [await middle('1'), await middle('2')]
    const fingers = await page.context().newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchEnd', touchPoints: (typeof one)[]) =>
      fingers.send('Input.dispatchTouchEvent', { type, touchPoints })
    await touch('touchStart', [one])
    await touch('touchStart', [one, two])
    await touch('touchEnd', [two])
    await touch('touchEnd', [])
    await expect(amount).toHaveText('12')
    await key('3').tap()
    await key('4').click()
    await key('5').focus()
    await page.keyboard.press('Space')
    await key('6').evaluate((button: HTMLElement) => button.click())
    await expect(amount).toHaveText('123456')
    await key('删除').tap()
    await expect(amount).toHaveText('12345')
    // Real keys may come several at once.
    await page.keyboard.type('.67')
    await expect(amount).toHaveText('12345.67')
    await amount.tap()
    await page.keyboard.type('89')
    await expect(amount).toHaveText('89')
    for (const key of ['Backspace', 'Backspace', '.', '5']) await page.keyboard.press(key)
    await expect(amount).toHaveText('0.5')
    await key('1').tap()
    await page.keyboard.press('Enter')
    await expect(amount).toHaveText('0.51')
    await page.keyboard.type('7')
    await expect(amount).toHaveText('7')
  })
})
