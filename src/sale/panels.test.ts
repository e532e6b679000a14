import { expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { usePanels } from './panels'

test('the sale is free when the last of those who have locked it is done', () => {
  const tell = vi.spyOn(messages, 'showText').mockReturnValue()
  const { lock, mayChange } = usePanels()
  const [opening, settling, again] = [lock('正在打开收银台'), lock('正在结算'), lock('正在结算')]
  settling()
  settling()
  expect(mayChange()).toBe(false)
  again()
  expect(mayChange()).toBe(false)
  expect(tell).toHaveBeenLastCalledWith('正在打开收银台')
  opening()
  expect(mayChange()).toBe(true)
})
