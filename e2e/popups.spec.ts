import type { Locator } from '@playwright/test'
import { expect, menu, press, signIn, test } from './fixtures'

interface Place {
  x: number
  y: number
}
const placeOf = async (button: Locator): Promise<Place> => {
  await button.hover({ trial: true })
  const { x, y, width, height } = (await button.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

test('popups obey the keyboard, and no scan presses their buttons', async ({ page }) => {
  await signIn(page)
  await menu(page, '设置').click()
  await page.getByRole('button', { name: '供应商管理' }).click()
  await page.getByRole('button', { name: '新增供应商' }).click()
  const form = page.getByRole('dialog').filter({ hasText: '新增供应商' })
  const name = form.getByLabel('供应商名称')
  const save = form.getByRole('button', { name: '保存' })
  await save.focus()
  await page.keyboard.press('Tab')
  await expect(name).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await expect(save).toBeFocused()

  // After a choice the field lets go; the first Esc is for its open list.
  const choice = form.getByRole('combobox')
  await form.locator('.el-select').click()
  await page.keyboard.press('Escape')
  await expect(choice).toHaveAttribute('aria-expanded', 'false')
  await form.locator('.el-select').click()
  await page.getByRole('option', { name: '关闭' }).click()
  await expect(choice).not.toBeFocused()
  // Tab goes on from there.
  await page.keyboard.press('Tab')
  await expect(form.getByLabel('排序')).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(form).toBeHidden()

  await page.getByRole('button', { name: '删除' }).first().click()
  const question = page.getByRole('dialog').filter({ hasText: '是否确认删除供应商' })
  await expect(question).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(question).toBeHidden()
})

test('the desktop window’s buttons work whatever is open, and touch none of it', async ({ page }) => {
  await signIn(page, undefined, 'shell')
  const messages: string[] = []
  await page.exposeFunction('heard', (message: string) => messages.push(message))
  await page.evaluate(() => Object.assign(window.desktopShell!, { send: Reflect.get(window, 'heard') }))
  await menu(page, '收银').click()
  await page.getByText('纯棉圆领短袖').first().click()
  const black = page.getByRole('dialog').getByRole('button', { name: '黑色' })
  await black.click()
  const bar = page.locator('.title-bar')
  await bar.getByRole('button', { name: '最小化' }).click()
  await bar.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '继续使用' }).click()
  await expect(black).toHaveAttribute('aria-pressed', 'true')
  await bar.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '确定退出' }).click()
  await expect.poll(() => messages).toEqual(['window-min', 'window-close'])
})

test('what a scan has said is one line at the top, keeps no tap, and goes when the sale is settled', async ({
  page
}) => {
  await signIn(page)
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
  // Nothing ends by itself any more: a busy machine would come too late to look.
  await page.evaluate(() => {
    const { setTimeout } = window
    Object.assign(window, { setTimeout: (work: () => void, time = 0) => time < 1000 && setTimeout(work, time) })
  })
  await page.request.post('/sandbox/desk/scan', { data: { code: '6900000010013' } })
  const said = page.locator('.van-toast', { hasText: '已添加商品' })
  await expect(said).toBeVisible()
  const [line, area] = [await said.boundingBox(), await page.locator('.layout > main').boundingBox()]
  expect([line!.y, line!.height]).toEqual([12, 44])
  expect(line!.x + line!.width / 2).toBeCloseTo(area!.x + area!.width / 2, 0)
  const lies = ({ x, y }: { x: number; y: number }) => Boolean(document.elementFromPoint(x, y)?.closest('.van-toast'))
  expect(await page.evaluate(lies, { x: line!.x + 20, y: line!.y + 20 })).toBe(false)
  await press(page, '结算')
  await expect(said).toBeHidden()
})

test('what drops down near an edge opens within the window', async ({ page }) => {
  await page.setViewportSize({ width: 960, height: 600 })
  await signIn(page, undefined, 'ipad')
  await menu(page, '单据').click()
  await press(page, '退换货单')
  await page.locator('.lh-table__row--tappable:visible').first().click()
  await press(page, '说明')
  await expect(page.getByText('退货折扣率为')).toBeInViewport({ ratio: 1 })
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(960)
})

test('hands are quicker than popups: the next press counts, however soon after one opens or closes', async ({
  page
}) => {
  await signIn(page)
  const hands = await page.context().newCDPSession(page)
  await hands.send('Animation.setPlaybackRate', { playbackRate: 1 })
  await menu(page, '收银').click()

  /** One after another, without waiting for what they do. */
  const tap = (...places: Place[]) =>
    Promise.all(
      places.flatMap((place) =>
        (['mousePressed', 'mouseReleased'] as const).map((type) =>
          hands.send('Input.dispatchMouseEvent', { type, ...place, button: 'left', clickCount: 1 })
        )
      )
    )
  const goods = (name: string) => placeOf(page.locator('.goods-panel').getByRole('button', { name }))
  const [tee, shirt] = [await goods('纯棉圆领短袖'), await goods('亚麻翻领衬衫')]
  const amount = page.getByRole('dialog').filter({ hasText: '无商品收银' })
  const sheet = page.getByRole('dialog').filter({ hasText: '选好了' })

  for (const pause of [0, 100, 200, 300]) {
    await tap(await placeOf(page.getByRole('button', { name: '无商品收银' })))
    await page.waitForTimeout(pause)
    await page.keyboard.type('150', { delay: 40 })
    await expect(amount.getByText('150', { exact: true })).toBeVisible()

    await tap(await placeOf(amount.getByRole('button', { name: '关闭' })))
    await page.waitForTimeout(pause)
    // The second lands on the cover of the first one's popup.
    await tap(tee, shirt)
    await expect(sheet).toContainText('纯棉圆领短袖')
    const leave = await placeOf(sheet.getByRole('button', { name: '关闭' }))
    // What lies below isn't pressed by a double tap.
    await tap(leave, leave)
    await expect(sheet).toBeHidden()
  }

  // Nobody closes what they haven't seen: its cover is still coming up, here for longer than a busy machine takes.
  await page.evaluate(() => document.documentElement.style.setProperty('--van-duration-base', '60s'))
  const besideSheet = await goods('落肩印花短袖')
  await tap(tee)
  await expect(sheet).toBeVisible()
  await page.waitForTimeout(100)
  await tap(besideSheet)
  await page.waitForTimeout(100)
  await expect(sheet).toContainText('纯棉圆领短袖')
  await page.evaluate(() => document.documentElement.style.removeProperty('--van-duration-base'))
  await tap(await placeOf(sheet.getByRole('button', { name: '关闭' })))

  // A list's choices are where they stay.
  await menu(page, '设置').click()
  await press(page, '供应商管理')
  await page.getByRole('button', { name: '新增供应商' }).click()
  const choice = page.getByRole('option', { name: '关闭' })
  await page.getByRole('dialog').locator('.el-select').click()
  await choice.waitFor()
  const atOnce = await choice.boundingBox()
  await page.waitForTimeout(400)
  expect(atOnce).toEqual(await choice.boundingBox())
})

const AS_MOUSE = {
  Start: { type: 'mousePressed', clickCount: 1 },
  Move: { type: 'mouseMoved' },
  End: { type: 'mouseReleased', clickCount: 1 }
} as const

for (const hand of ['mouse', 'finger'])
  test.describe(`with a ${hand}`, () => {
    test.use({ hasTouch: hand === 'finger' })

    test('a double tap presses one button, and none that comes to its place; the next one elsewhere counts', async ({
      page
    }) => {
      await signIn(page)
      const device = await page.context().newCDPSession(page)
      /** In a touch's words, at a time of one's choice. */
      const act = (type: 'Start' | 'Move' | 'End', { x, y }: Place, timestamp?: number) =>
        hand === 'mouse'
          ? device.send('Input.dispatchMouseEvent', { ...AS_MOUSE[type], x, y, button: 'left', timestamp })
          : device.send('Input.dispatchTouchEvent', {
              type: `touch${type}`,
              touchPoints: type === 'End' ? [] : [{ x, y }],
              timestamp
            })
      /** As quick as a hand, however slow the till is, and this machine. */
      const tap = (...places: Place[]) => tapEvery(120, places)
      async function tapEvery(pace: number, places: Place[]) {
        const taps: Promise<unknown>[] = []
        const begun = Date.now()
        for (const [index, place] of places.entries()) {
          const time = (begun + index * pace) / 1000
          taps.push(act('Start', place, time), act('End', place, time))
          await page.waitForTimeout(pace)
        }
        await Promise.all(taps)
      }
      const tapTwice = async (button: Locator) => {
        const place = await placeOf(button)
        await tap(place, place)
      }
      const dialog = page.getByRole('dialog').filter({ visible: true })
      const button = (name: string) => page.getByRole('button', { name, exact: true }).last()

      // The third comes late enough to be meant, and what a double one switches stays so.
      const figures = (name: string) => page.locator('article', { hasText: name })
      const eye = await placeOf(figures('今日订单数').getByLabel('显示或隐藏数据'))
      await tapEvery(225, [eye, eye, eye])
      await expect(figures('今日订单数')).not.toContainText('******')
      await tapTwice(figures('今日销售额').getByLabel('显示或隐藏数据'))
      await expect(figures('今日销售额')).toContainText('******')

      // What is right beside the button can be pressed at once.
      const { x, y } = (await menu(page, '收银').boundingBox())!
      const above = { x: x + 20, y: y - 8 }
      await tap(above, above, { x: x + 20, y: y + 4 })
      const tile = (name: string) => page.locator('.goods-panel').getByRole('button', { name })
      const shirt = await placeOf(tile('亚麻翻领衬衫'))
      await tapTwice(tile('纯棉圆领短袖'))
      const done = await placeOf(button('选好了'))
      await tap(done, done, shirt)
      await expect(dialog).toContainText('亚麻翻领衬衫')
      await tapTwice(button('选好了'))
      await expect(dialog).toHaveCount(0)
      const rows = page.locator('.cart-list .sku')
      await expect(rows).toHaveCount(2)

      // What moves up isn't removed, too, and the swipe that ends there is whole.
      const row = (await rows.first().boundingBox())!
      const end = { x: row.x + 90, y: row.y + row.height / 2 }
      await tap(end, end)
      await button('关闭').click()
      const remove = rows.first().getByRole('button', { name: '删除' }).last()
      await act('Start', { ...end, x: end.x + 100 })
      for (const x of [80, 40, 0]) await act('Move', { ...end, x: end.x + x })
      await act('End', end)
      await tapTwice(remove)
      await expect(rows).toHaveCount(1)

      for (const name of ['结算', '直接出售', '收银', '完成收银', '返回收银']) await tapTwice(button(name))
      await expect(rows).toHaveCount(0)
      await expect(dialog).toHaveCount(0)

      const hat = await placeOf(tile('棉麻渔夫帽'))
      // Whoever taps goods several times counts pieces.
      await tapEvery(170, [hat, hat, hat])
      await rows.click()
      const more = await placeOf(dialog.locator('.van-stepper__plus'))
      await tap(more, more, more)
      await expect(dialog.getByRole('spinbutton')).toHaveValue('6')
      await button('关闭').click()
      await expect(dialog).toHaveCount(0)
      // Of several colours one is chosen in the sheet, which stays as long as the finger goes on.
      const jacket = await placeOf(tile('短款牛仔外套'))
      await tapEvery(300, [jacket, jacket, jacket, jacket, jacket])
      await expect(dialog).toContainText('短款牛仔外套')
      await button('关闭').click()
      await expect(dialog).toHaveCount(0)

      await menu(page, '设置').click()
      await button('供应商管理').click()
      await page.getByRole('button', { name: '删除' }).first().click()
      await tapTwice(button('确认删除'))
      await expect(dialog).toContainText('删除失败，不能删除已发生业务来往的供应商')
      await button('确定').click()
      await expect(dialog).toHaveCount(0)
    })
  })

test.describe('by finger', () => {
  test.use({ hasTouch: true })

  test('a tap is for what the finger came down on, and for nothing that has come there since', async ({ page }) => {
    await signIn(page)
    await menu(page, '收银').click()
    const tee = page.locator('.goods-panel').getByRole('button', { name: '纯棉圆领短袖' })
    await tee.click()
    const sheet = page.getByRole('dialog').filter({ hasText: '选好了' })
    const { x, y } = (await sheet.getByRole('button', { name: '选好了' }).boundingBox())!
    await sheet.getByRole('button', { name: '关闭' }).click()

    const finger = await page.context().newCDPSession(page)
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 20, y: y + 20 }] })
    await tee.dispatchEvent('click')
    await expect(sheet).toBeVisible()
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    // Browsers give a fat finger's tap beside a button to the button.
    const large = sheet.getByRole('button', { name: 'L', exact: true })
    const place = (await large.boundingBox())!
    const beside = { x: place.x + place.width / 2, y: place.y - 4, radiusX: 20, radiusY: 20 }
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [beside] })
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    await expect(large).toHaveAttribute('aria-pressed', 'true')

    await press(page, '选好了')
    await page.locator('.goods-panel').getByRole('button', { name: '亚麻翻领衬衫' }).click()
    await press(page, '选好了')
    const rows = page.locator('.cart-list .sku')
    await expect(rows).toHaveCount(2)
    const row = (await rows.first().boundingBox())!
    const touchPoints = [{ x: row.x + row.width / 2, y: row.y + row.height / 2 }]
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
    // The next one moves up under the finger.
    await rows.first().locator('.remove').dispatchEvent('click')
    await expect(rows).toHaveCount(1)
    await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    await page.waitForTimeout(200)
    await expect(sheet).toBeHidden()
  })

  test('a double tap types no digit where it has opened a keypad', async ({ page }) => {
    await page.setViewportSize({ width: 960, height: 600 })
    await signIn(page, undefined, 'tablet')
    await menu(page, '收银').click()
    const finger = await page.context().newCDPSession(page)
    // A key of the keypad comes to lie there, and keys count from the beginning of a press.
    const codeless = page.locator('.goods-panel').getByRole('button', { name: '无码商品' })
    const place = await placeOf(codeless)
    const begun = Date.now() / 1000
    for (const timestamp of [begun, begun + 0.12]) {
      await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place], timestamp })
      await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
    }
    const amount = page.getByRole('dialog').filter({ hasText: '请输入商品价格' })
    await expect(amount).toContainText('请输入收银金额')
  })
})
