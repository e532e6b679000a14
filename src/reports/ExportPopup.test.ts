import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { getDownloadManager } from '@/devices/download/downloadManager'
import * as messages from '@/core/base/messages'
import BasePopup from '@/widgets/BasePopup.vue'
import ExportPopup from './ExportPopup.vue'

test('a download that never begins can be left, and says nothing of its end', async () => {
  const manager = getDownloadManager()
  vi.spyOn(manager, 'getPlatform').mockReturnValue('android')
  const start = vi.spyOn(manager, 'startDownload').mockResolvedValue({ ok: true, id: '7' })
  const stop = vi.spyOn(manager, 'stopTaskTracking')
  const showFail = vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  const popup = mount(ExportPopup, { global: { components: { 'lh-popup': BasePopup } }, attachTo: document.body })
  await popup.vm.startDirectDownload('https://a.test/day.xlsx', 'day.xlsx')
  await flushPromises()
  const leave = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === '关闭')!
  leave.click()
  await flushPromises()
  expect(stop).toHaveBeenCalledWith('7')
  const [, , , fail] = start.mock.lastCall!
  fail!({ code: 5, message: '下载超时' })
  expect(showFail).not.toHaveBeenCalled()
  popup.unmount()
})

test('on a PC, a file that arrives once its page was left says nothing there', async () => {
  const manager = getDownloadManager()
  vi.spyOn(manager, 'getPlatform').mockReturnValue('pcWeb')
  const start = vi.spyOn(manager, 'startDownload').mockResolvedValue({ ok: true, id: '8' })
  const showSuccess = vi.spyOn(messages, 'showSuccess').mockImplementation(() => {})
  const popup = mount(ExportPopup, { global: { components: { 'lh-popup': BasePopup } } })
  await popup.vm.startDirectDownload('https://a.test/day.xlsx', 'day.xlsx')
  const [, , arrive] = start.mock.lastCall!
  const file = { id: '8', status: 'completed', url: 'https://a.test/day.xlsx' } as const
  arrive!(file)
  expect(showSuccess).toHaveBeenCalledTimes(1)
  popup.unmount()
  arrive!(file)
  expect(showSuccess).toHaveBeenCalledTimes(1)
})
