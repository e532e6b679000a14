import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import {
  confirmed,
  hideLoading,
  leaveQuestions,
  showAlert,
  showAlertWhile,
  showFail,
  showFailForNow,
  whileBusy
} from './messages'

const dialog = () => document.querySelector('.van-dialog')!.textContent
const press = async (button: 'confirm' | 'cancel') => {
  document.querySelector<HTMLElement>(`.van-dialog__${button}`)!.click()
  await flushPromises()
}

test('questions wait for each other, and each gets its own answer', async () => {
  const alertRead = vi.fn()
  const first = confirmed({ message: '删除单据？' })
  showAlert('登录已失效', alertRead)
  const last = confirmed({ message: '退出软件？' })
  await flushPromises()
  expect(dialog()).toContain('删除单据？')
  await press('cancel')
  await expect(first).resolves.toBe(false)

  expect(dialog()).toContain('登录已失效')
  expect(alertRead).not.toHaveBeenCalled()
  await press('confirm')
  expect(alertRead).toHaveBeenCalledOnce()

  // The user goes back a page instead of answering.
  window.dispatchEvent(new PopStateEvent('popstate'))
  await expect(last).resolves.toBe(false)
})

test('whoever is signed out is asked nothing any more, but reads what they are told', async () => {
  const answers = [confirmed({ message: '放弃草稿？' }), confirmed({ message: '退出软件？', backAgrees: true })]
  const alertRead = vi.fn()
  showAlert('顾客已付款', alertRead)
  await flushPromises()
  leaveQuestions()
  expect(await Promise.all(answers)).toEqual([false, true])
  await flushPromises()
  expect(dialog()).toContain('顾客已付款')
  await press('confirm')
  expect(alertRead).toHaveBeenCalledOnce()
})

test('a question goes with what it speaks of, on show or still waiting; so does a message', async () => {
  const isPaid = ref(false)
  const holds = () => !isPaid.value
  const answers = [confirmed({ message: '重新收款？', holds }), confirmed({ message: '清空？', holds })]
  showAlertWhile('付款失败', holds)
  const other = confirmed({ message: '退出软件？' })
  await flushPromises()
  expect(dialog()).toContain('重新收款？')
  isPaid.value = true
  expect(await Promise.all(answers)).toEqual([false, false])
  await flushPromises()
  expect(dialog()).toContain('退出软件？')
  await press('confirm')
  await expect(other).resolves.toBe(true)
})

test('the mask ends with the work, whatever becomes of it', async () => {
  const masked = () => document.body.classList.contains('van-toast--unclickable')
  let fail: (error: Error) => void = () => {}
  const work = whileBusy('请稍候', () => new Promise((_, reject) => (fail = reject)))
  await flushPromises()
  expect(masked()).toBe(true)
  fail(new Error('没有库存'))
  await expect(work).rejects.toThrow('没有库存')
  await flushPromises()
  expect(masked()).toBe(false)
})

test('no field below a mask has the focus; whoever had it or asked for it goes on where they were', async () => {
  const [name, remark] = [document.createElement('input'), document.createElement('textarea')]
  document.body.append(name, remark)
  name.value = '周婷'
  name.focus()
  name.setSelectionRange(1, 1)
  await whileBusy('保存中…', () => whileBusy('', async () => expect(document.activeElement).toBe(document.body)))
  expect([document.activeElement, name.selectionStart]).toEqual([name, 1])

  await whileBusy('保存中…', async () => {
    remark.focus()
    expect(document.activeElement).toBe(document.body)
  })
  expect(document.activeElement).toBe(remark)
})

test('inside the container its own dialogs are used; on Android a lone title is the message', () => {
  const alert = vi.fn()
  vi.stubGlobal('cordova', { platformId: 'android' })
  vi.stubGlobal('navigator', { notification: { alert } })
  const read = () => {}
  showAlert('已断开', read)
  showAlert('', read, '已断开', '知道了')
  expect(alert.mock.calls).toEqual([
    ['已断开', read, '提示', '确定'],
    ['已断开', read, '提示', '知道了']
  ])
})

test('the same toast again only stays longer; of four different ones the oldest makes way; one can be taken back', async () => {
  hideLoading()
  vi.useFakeTimers()
  const onShow = async () => {
    await flushPromises()
    return [...document.querySelectorAll<HTMLElement>('.van-toast')].flatMap((one) =>
      one.style.display === 'none' ? [] : one.textContent
    )
  }
  showFail('一')
  await vi.advanceTimersByTimeAsync(1500)
  showFail('一')
  await vi.advanceTimersByTimeAsync(1500)
  expect(await onShow()).toEqual(['一'])
  showFailForNow('二')()
  for (const text of ['三', '四', '五']) showFail(text)
  await vi.advanceTimersByTimeAsync(500)
  expect(await onShow()).toEqual(['三', '四', '五'])
  await vi.advanceTimersByTimeAsync(3000)
  expect(await onShow()).toEqual([])
  vi.useRealTimers()
})
