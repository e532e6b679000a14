import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { ServerConfig } from '@/core/base/serverConfig'
import { appStore } from '@/core/store'
import LhPopup from '@/widgets/LhPopup.vue'
import ConnectPrintDialog from './ConnectPrintDialog.vue'
import { getLocalPrinters } from './localPrintClient'
import type { PrintJob } from './printJob'
import * as printing from './usePrint'

vi.mock('./localPrintClient')

const LABELS = { printLabelOrderType: 201 }
const TICKET = { orderSn: 'PF1', printType: 3 }
const gotoPrint = vi.fn(async () => {})
const open = () =>
  mount(ConnectPrintDialog, {
    props: { visible: true },
    attachTo: document.body,
    global: { components: { 'lh-popup': LhPopup } }
  })

beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(printing, 'usePrint').mockReturnValue({ gotoPrint })
  vi.mocked(getLocalPrinters).mockResolvedValue({ printers: ['A', 'B'] })
})

test.each<
  [name: string, before: [string, string], waiting: PrintJob, tab: number, after: [string, string], printed: boolean]
>([
  ['the first choice ever counts for its kind', ['', ''], TICKET, 0, ['A', ''], true],
  ['a later one for its kind', ['B', 'B'], {}, 0, ['A', 'B'], false],
  ['a printer that is gone is forgotten', ['gone', 'B'], TICKET, 0, ['A', 'B'], true],
  ['labels print once they have a printer', ['B', ''], LABELS, 1, ['B', 'A'], true],
  ['a choice for tickets leaves them waiting', ['B', ''], LABELS, 0, ['A', ''], false]
])('%s', async (_, before, waiting, tab, after, printed) => {
  appStore.commit('user/SET_TICKET_PRINTER_NAME', before[0])
  appStore.commit('user/SET_LABEL_PRINTER_NAME', before[1])
  ServerConfig.usbPrinterParams = { ...waiting }
  const dialog = open()
  await flushPromises()
  const panes = document.querySelectorAll('.el-tab-pane')
  panes[tab]!.querySelector<HTMLElement>('.van-radio')!.click()
  await new Promise((resolve) => setTimeout(resolve, 350))

  const { ticketPrinterName, labelPrinterName } = appStore.state.user
  expect([ticketPrinterName, labelPrinterName]).toEqual(after)
  expect(gotoPrint.mock.calls).toEqual(printed ? [[waiting]] : [])
  expect(ServerConfig.usbPrinterParams).toEqual(printed ? {} : waiting)
  const isStillOpen = Object.keys(waiting).length > 0 && !printed
  expect(dialog.emitted('update:visible')).toEqual(isStillOpen ? undefined : [[false]])
  dialog.unmount()
})

test('a choice that is cancelled at once changes nothing', async () => {
  appStore.commit('user/SET_TICKET_PRINTER_NAME', 'B')
  ServerConfig.usbPrinterParams = { ...TICKET }
  const dialog = open()
  await flushPromises()
  document.querySelector<HTMLElement>('.van-radio')!.click()
  await dialog.setProps({ visible: false })
  await new Promise((resolve) => setTimeout(resolve, 350))
  expect([appStore.state.user.ticketPrinterName, gotoPrint.mock.calls]).toEqual(['B', []])
  dialog.unmount()
})
