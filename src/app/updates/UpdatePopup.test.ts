import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { useDesktopShell } from '../useDesktopShell'
import UpdatePopup from './UpdatePopup.vue'

test('an optional version can be put off, even where there is no room to remember it', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  const dialog = mount(UpdatePopup, { props: { versionList: { updateContent: ['更快'] } } })
  await dialog.find('button').trigger('click')
  expect(dialog.emitted('on-close')).toHaveLength(1)
})

test('while the shell can’t look for updates, the till says so once', async () => {
  vi.useFakeTimers()
  const told = vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  const shell = { on: vi.fn(), toCheckUpdate: () => shell.on.mock.lastCall![1]({ state: -1 }) }
  vi.stubGlobal('desktopShell', shell)
  useDesktopShell().addUpdateListener()
  await vi.advanceTimersByTimeAsync(600_000)
  expect(told).toHaveBeenCalledTimes(1)
  vi.clearAllTimers()
})

test('a desktop update that has failed can be started again or put off', async () => {
  vi.useFakeTimers()
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Windows ShopTillShell')
  const shell = { on: vi.fn(), toCheckUpdate: vi.fn(), toDownloadUpdate: vi.fn(), confirmUpdate: vi.fn() }
  vi.stubGlobal('desktopShell', shell)
  const { addUpdateListener, state } = useDesktopShell()
  addUpdateListener()
  const report = (step: number, percent?: number) => shell.on.mock.lastCall![1]({ state: step, msg: { percent } })

  const dialog = mount(UpdatePopup, { props: { versionList: { updateContent: ['更快'] } } })
  const buttons = () => dialog.findAll('button').map((button) => button.text())
  const press = (text: string) =>
    dialog
      .findAll('button')
      .find((button) => button.text() === text)!
      .trigger('click')
  expect(dialog.text()).toContain('更快')
  expect(buttons()).toEqual(['暂不更新', '立即更新'])

  await press('立即更新')
  report(3, 41.26)
  await vi.advanceTimersByTimeAsync(0)
  expect(state).toMatchObject({ updateDialogVisible: true, percentage: '41.3' })
  expect(buttons()).toEqual(['立即更新'])

  report(-1)
  await vi.advanceTimersByTimeAsync(0)
  expect(state.updateDialogVisible).toBe(false)
  expect(document.body.textContent).toContain('更新失败')
  expect(buttons()).toEqual(['暂不更新', '立即更新'])

  // One that never begins has failed, too; one that goes on takes its time.
  await press('立即更新')
  await vi.advanceTimersByTimeAsync(50_000)
  report(3, 1)
  await vi.advanceTimersByTimeAsync(50_000)
  expect(buttons()).toEqual(['立即更新'])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(buttons()).toEqual(['暂不更新', '立即更新'])

  await press('立即更新')
  expect(shell.toDownloadUpdate).toHaveBeenCalledTimes(3)
  expect(state).toMatchObject({ updateDialogVisible: true, percentage: '0' })

  // It stood still, and has come all the same: whoever installs it hears how that ends, too.
  const told = vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  const asked = vi.spyOn(messages, 'showAlert').mockImplementation((_, install) => install?.())
  await vi.advanceTimersByTimeAsync(60_000)
  report(4)
  expect(state.updateDialogVisible).toBe(false)
  expect(asked).toHaveBeenCalled()
  report(-1)
  expect(told).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
