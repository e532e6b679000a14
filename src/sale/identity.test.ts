import { expect, test, vi } from 'vitest'
import * as messages from '@/core/base/messages'
import { pageOnShow } from '@/core/base/pages/navigation'
import { useIdentity } from './identity'

test('a question about the sale takes no keys from another page, and is for nobody who has signed out', async () => {
  const asked = vi.spyOn(messages, 'confirmed').mockResolvedValue(true)
  const heard = vi.fn()
  const ask = async () => {
    pageOnShow.value = 'memberList'
    void useIdentity().confirmed({}).then(heard)
    await vi.waitFor(() => expect(asked).not.toHaveBeenCalled())
  }
  await ask()
  pageOnShow.value = 'Login'
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(false))
  await ask()
  pageOnShow.value = 'CashRegister'
  await vi.waitFor(() => expect(heard).toHaveBeenLastCalledWith(true))
  expect(asked).toHaveBeenCalledOnce()
  pageOnShow.value = undefined
})
