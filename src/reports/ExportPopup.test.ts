import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { getDownloadManager } from '@/devices/download/downloadManager'
import * as messages from '@/core/base/messages'
import LhPopup from '@/widgets/LhPopup.vue'
import ExportPopup from './ExportPopup.vue'

test('a download that never begins can be left, and says nothing of its end', async () => {
  const manager = getDownloadManager()
  vi.spyOn(manager, 'getPlatform').mockReturnValue('android')
  const start = vi.spyOn(manager, 'startDownload').mockResolvedValue({ ok: true, id: '7' })
  const stop = vi.spyOn(manager, 'stopTaskTracking')
  const showFail = vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  const popup = mount(ExportPopup, { global: { components: { 'lh-popup': LhPopup } }, attachTo: document.body })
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

test('on a PC, a file that is on its way says so on its own page alone, and isn’t fetched again', async () => {
  const manager = getDownloadManager()
  vi.spyOn(manager, 'getPlatform').mockReturnValue('pcWeb')
  const url = 'https://a.test/day.xlsx'
  let arrive = () => {}
  const start = vi.spyOn(manager, 'startDownload').mockImplementation(async (_file, _progress, complete) => {
    await new Promise<void>((resolve) => (arrive = resolve))
    complete!({ id: '8', status: 'completed', url })
    return { ok: true, id: '8' }
  })
  const showSuccess = vi.spyOn(messages, 'showSuccess').mockImplementation(() => {})
  const spinners = new Set<string>()
  vi.spyOn(messages, 'showSpinner').mockImplementation((text) => {
    spinners.add(text)
    return () => void spinners.delete(text)
  })
  const isOnShow = ref(true)
  const popup = ref<InstanceType<typeof ExportPopup>>()
  const page = mount({
    components: { ExportPopup, 'lh-popup': LhPopup },
    setup: () => ({ isOnShow, popup }),
    template: '<keep-alive><export-popup v-if="isOnShow" ref="popup" /></keep-alive>'
  })
  const press = () => popup.value!.startDirectDownload(url, 'day.xlsx')
  const show = async (shown: boolean) => {
    isOnShow.value = shown
    await flushPromises()
    return [...spinners]
  }
  for (const endsAway of [false, true]) {
    void press()
    expect(await show(true)).toEqual(['正在下载...'])
    expect(await show(false)).toEqual([])
    expect(await show(true)).toEqual(['正在下载...'])
    await press()
    if (endsAway) await show(false)
    arrive()
    expect(await show(!endsAway)).toEqual([])
  }
  expect(start).toHaveBeenCalledTimes(2)
  expect(showSuccess).toHaveBeenCalledExactlyOnceWith('下载完成')
  page.unmount()
})
