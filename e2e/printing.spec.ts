import type { Page } from '@playwright/test'
import { expect, menu, press, type Sandbox, shopOf, signIn, test } from './fixtures'

async function lastSale(page: Page, sandbox: Sandbox) {
  const { documents } = await shopOf(page, sandbox)
  return documents.filter(({ kind }) => kind === 'sale').at(-1)!.sn
}

/** What has come out of the printers, newest first: each paper's picture says its text. */
async function openDesk(page: Page) {
  const desk = await page.context().newPage()
  await desk.goto('/sandbox/')
  await page.bringToFront()
  return { desk, papers: desk.locator('figure') }
}

test('a PC keeps the ticket until it has a printer, and finds the print service again on another port', async ({
  page,
  sandbox
}) => {
  // The PC's ports belong to whoever runs these tests; here they lead to this sandbox's own service.
  let port = 8900
  await page.route(/127\.0\.0\.1:89\d\d/, (route) => {
    const url = new URL(route.request().url())
    if (Number(url.port) !== port) return route.abort()
    url.port = String(sandbox.printPort())
    return route.continue({ url: url.href })
  })
  await signIn(page)
  const { desk, papers } = await openDesk(page)
  const { documents } = await shopOf(page, sandbox)
  // The same ticket at once again would be taken for a double tap.
  const sales = documents.filter(({ kind }) => kind === 'sale').map(({ sn }) => sn)
  const sn = sales.at(-1)!
  const printTicket = () =>
    page.evaluate((orderSn) => {
      const { config } = (document.querySelector('#app') as never as { __vue_app__: { config: never } }).__vue_app__
      const { $lh } = (config as { globalProperties: { $lh: { Config: { ServerConfig: object } } } }).globalProperties
      Object.assign($lh.Config.ServerConfig, { usbPrinterParams: { orderSn, printType: 3 } })
      window.handleOpenPrintDialog!()
    }, sales.pop())

  const printer = page.getByRole('tabpanel', { name: '小票打印' }).getByText('LH-T80S 票据打印机')
  await printTicket()
  await printer.click()
  await expect(papers).toHaveCount(1)
  await expect(papers.getByAltText(sn)).toBeVisible()

  await printTicket()
  await expect(printer).toBeVisible()
  port = 0
  await printer.click()
  await expect(page.getByText('所有端口都打印失败')).toBeVisible()
  await expect(page.getByRole('tabpanel', { name: '小票打印' })).toContainText('暂无打印机')
  port = 8903
  await page.getByRole('button', { name: '刷新列表' }).click()
  await printer.click()
  await expect(printer).toBeHidden()
  await expect(papers).toHaveCount(2)

  // What has been printed before the connection broke isn't printed again, on no port.
  await desk.getByLabel('电脑的打印机').selectOption('打印中途断开')
  await printTicket()
  await printer.click()
  await expect(page.getByText('打印中断，可能已经打印，请核对后再补打')).toBeVisible()
  await expect(papers).toHaveCount(3)
})

test('without a print service every sale still says that it is paid, and whose ticket is missing', async ({
  page,
  sandbox
}) => {
  await page.route(/127\.0\.0\.1:89\d\d/, (route) => route.abort())
  await signIn(page)
  const configKey = 'retailCashierConfig'
  const [owner] = (await shopOf(page, sandbox)).users
  owner!.settings[configKey] = { configKey, configValue: '{"showPrintPopup":"auto"}' }
  await page.reload()
  await menu(page, '收银').click()
  const missing: string[] = []
  for (const customer of [1, 2, 3]) {
    await press(page, '无商品收银')
    await page.keyboard.type(`${customer}0`)
    await press(page, '前往收银')
    await page.locator('.pay:enabled').click()
    const words = missing.splice(0).map((sn) => page.getByText(`单据${sn}的小票没有打印，请稍后补打`))
    words.push(page.getByText(`收银成功:  ￥${customer}0.00`, { exact: true }))
    // They go by themselves: a busy machine would come too late to look afterwards.
    await Promise.all([...words.map((said) => expect(said).toBeVisible()), press(page, '完成收银')])
    await press(page, '取消')
    missing.push(await lastSale(page, sandbox))
    // Of messages that come in one breath, only three can stand.
    await page.waitForTimeout(1500)
  }
})

test('a tablet’s first ticket finds a printer; one that is lost in the middle is told, and the next takes over', async ({
  page,
  sandbox
}) => {
  await signIn(page, undefined, 'tablet')
  const { desk, papers } = await openDesk(page)
  const job = { orderSn: await lastSale(page, sandbox), printType: 3 }
  const printTicket = () => page.evaluate((params) => window.handleOpenPrintDeviceDialog!(params), job)
  const printerNamed = (name: string) => page.getByRole('button', { name, exact: true })

  // The network fails the printer dialog at first.
  await page.route(/PrintDeviceDialog.*js/, (route) => route.abort())
  await printTicket()
  await expect(page.getByText('网络错误，请检查网络后重试')).toBeVisible()
  await page.unrouteAll()
  await printTicket()
  await printerNamed('LH-L40-BLE').click()
  await expect(papers).toHaveCount(1)
  await expect(papers.getByAltText(job.orderSn)).toBeVisible()
  await expect(desk.getByText('钱箱打开过 1 次')).toBeVisible()
  await expect(printerNamed('LH-L40-BLE')).toBeHidden()

  await desk.getByLabel('蓝牙标签打印机').selectOption('打印中途断开')
  await printTicket()
  await printerNamed('LH-L40-BLE').click()
  await expect(page.getByText('打印机已断开，请检查打印机后重试')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()

  await printTicket()
  await printerNamed('LH-T80').click()
  await expect(papers).toHaveCount(2)
  await expect(papers.first()).toContainText('LH-T80')

  // One that doesn't answer can be left.
  await desk.getByLabel('蓝牙标签打印机').selectOption('很慢')
  await printTicket()
  await printerNamed('LH-L40-BLE').click()
  await printerNamed('返回').click()
  await expect(printerNamed('返回')).toBeHidden()
})
