import { expect, test, vi } from 'vitest'
import { isMasked, showFail } from '@/core/base/messages'
import { useSettingsForm } from './useSettingsForm'

vi.mock('@/core/base/messages', async (original) => ({ ...(await original<object>()), showFail: vi.fn() }))

interface Shop {
  name: string
}
/** A reply that comes when the test says so. */
const later = <T>() => {
  let reply!: (value: T) => void
  return { promise: new Promise<T>((resolve) => (reply = resolve)), reply }
}

test('a record that comes late for an earlier opening is dropped, and nothing is saved before one is there', async () => {
  const send = vi.fn(async () => ({ statusCode: 1 }))
  const form = useSettingsForm<Shop>({ send, saved: () => {} })
  const [first, second] = [later<Shop>(), later<Shop>()]
  form.open('编辑', () => first.promise)
  form.open('编辑', () => second.promise)
  expect(await form.save()).toBe(false)
  second.reply({ name: '春熙店' })
  await second.promise
  first.reply({ name: '万象店' })
  await vi.waitFor(() => expect(form.record).toEqual({ name: '春熙店' }))
  expect(send).not.toHaveBeenCalled()
})

test('from the press on nobody can write in the form; refused, it gives the reason and stands as typed', async () => {
  const answer = later<{ statusCode: number; content: string }>()
  const send = vi.fn(() => answer.promise)
  const saved = vi.fn()
  const form = useSettingsForm<Shop>({ send, saved })
  await form.load(() => ({ name: '' }))
  form.record!.name = '春熙店'
  const taps = [form.save(), form.save()]
  expect(isMasked()).toBe(true)
  answer.reply({ statusCode: 0, content: '名称已存在' })
  expect(await Promise.all(taps)).toEqual([false, false])
  expect(isMasked()).toBe(false)
  expect(send).toHaveBeenCalledTimes(1)
  expect(showFail).toHaveBeenCalledWith('名称已存在')
  expect(saved).not.toHaveBeenCalled()
  expect(form.record).toEqual({ name: '春熙店' })
})

test('whoever comes back while their save is on its way finds what they saved', async () => {
  let stored = { name: '' }
  const answer = later<{ statusCode: number }>()
  const send = async (shop: Shop) => {
    const reply = await answer.promise
    stored = { ...shop }
    return reply
  }
  const form = useSettingsForm<Shop>({ send, saved: () => {} })
  await form.load(() => stored)
  form.record!.name = '春熙店'
  const saved = form.save()
  const shown = form.load(() => stored)
  answer.reply({ statusCode: 1 })
  expect(await saved).toBe(false)
  await shown
  expect(form.record).toEqual({ name: '春熙店' })
})
