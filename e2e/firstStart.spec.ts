import type { Page } from '@playwright/test'
import { expect, fillLogin, hideScanTable, menu, OWNER, press, scan, shopOf, test } from './fixtures'

const TEE = '6900000010013'

/** The first start on a device, as it comes out of its box: terms, pictures, sign-in. */
async function startNew(page: Page, device: string) {
  await page.goto(`/?device=${device}`)
  await press(page, '同意')
  await press(page, '下一页')
  await press(page, '开始使用')
  await fillLogin(page, OWNER)
  await press(page, '同意并登录')
  await page.waitForURL(/#\/home/)
}

test.beforeEach(hideScanTable)

test('a first start leads to a sold shirt: keyboard, payment code and back key work at once', async ({
  page,
  sandbox
}) => {
  const atDesk = (action: string, data: object = {}) => page.request.post(`/sandbox/desk/${action}`, { data })
  await startNew(page, 'tablet')
  await menu(page, '收银').click()
  await expect(page.getByText('库存：').first()).toBeVisible()
  const { documents } = await shopOf(page, sandbox)
  const before = documents.length

  await atDesk('scan', { code: TEE })
  await expect(page.getByText('白色/S')).toBeVisible()
  await page.keyboard.press('Enter')
  await press(page, '直接出售')
  await page.getByText('扫码支付', { exact: true }).click()
  const showPhone = () => atDesk('scan', { code: `13${'0'.repeat(15)}1` })
  await showPhone()
  await expect(page.getByText('请扫码收款')).toBeVisible()
  await showPhone()
  await expect(page.getByText('收银记账成功！')).toBeVisible()
  expect(documents.length - before).toBe(1)
  await press(page, '返回收银')

  await atDesk('pressBack')
  await page.waitForURL(/#\/home/)
})

/** Whatever Chrome 85 doesn't have of what the app or its libraries might use. */
const removeNewMethods = () => {
  const { prototype: typed } = Object.getPrototypeOf(Uint8Array)
  const added = ['at', 'findLast', 'findLastIndex', 'toReversed', 'toSorted', 'toSpliced', 'with']
  const missing: [object, string[]][] = [
    [Array.prototype, added],
    [typed, added],
    [String.prototype, ['at', 'isWellFormed', 'toWellFormed']],
    [Array, ['fromAsync']],
    [Object, ['hasOwn', 'groupBy']],
    [Map, ['groupBy']],
    [Promise, ['withResolvers', 'try']],
    [Set.prototype, ['union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom']],
    [
      Object.getPrototypeOf(Object.getPrototypeOf([].values())),
      ['map', 'filter', 'take', 'flatMap', 'toArray', 'some']
    ],
    [Intl, ['Segmenter', 'supportedValuesOf']],
    [AbortSignal, ['abort', 'timeout', 'any']],
    [Element.prototype, ['replaceChildren', 'checkVisibility', 'getHTML', 'setHTMLUnsafe']],
    [Crypto.prototype, ['randomUUID']],
    [Navigator.prototype, ['userAgentData']],
    [window, ['structuredClone', 'scheduler', 'Iterator', 'reportError', 'EyeDropper']]
  ]
  for (const [holder, names] of missing) for (const name of names) Reflect.deleteProperty(holder, name)
}

/** Chrome 85 skips these declarations, and each rule of which it doesn't know one selector. */
const NEW_DECLARATIONS = /([{;])(?:inset|aspect-ratio|accent-color|container|translate|scale|rotate)(?:-\w+)*:[^;}]*/g
const NEW_SELECTORS = /[^{}]*:(?:is|where|has|focus-visible)\b[^{}]*\{[^{}]*\}/g

test('the oldest web views sell a shirt, too', async ({ page, sandbox }) => {
  await page.addInitScript(removeNewMethods)
  await page.route('**/*.css', async (route) => {
    const response = await route.fetch()
    const styles = await response.text()
    await route.fulfill({ response, body: styles.replace(NEW_SELECTORS, '').replace(NEW_DECLARATIONS, '$1') })
  })
  await startNew(page, 'pc')
  await menu(page, '收银').click()
  const { documents } = await shopOf(page, sandbox)
  const before = documents.length
  await expect(page.getByRole('button', { name: 'T1001' })).toBeVisible()
  await scan(page, TEE)
  await press(page, '结算')
  await press(page, '直接出售')
  await page.locator('.pay').click()
  await press(page, '完成收银')
  await expect(page.getByText('收银记账成功！')).toBeVisible()
  expect(documents.length - before).toBe(1)
  // Pages that load ahead still ask for their styles.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
})
