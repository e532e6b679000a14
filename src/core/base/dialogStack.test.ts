import { expect, test, vi } from 'vitest'
import { DialogBackStack, listenToBackButton } from './dialogStack'
import { navigateWith } from './navigation'

test('the back button closes open dialogs, the latest first, and then leaves the page', () => {
  const done: string[] = []
  const dialog = (name: string) => DialogBackStack.addDialogHandler(() => void done.push(name))
  navigateWith({ push: vi.fn(), replace: vi.fn(), back: () => done.push('back') })
  listenToBackButton()
  const press = () => document.dispatchEvent(new Event('backbutton'))

  dialog('first')
  const middle = dialog('middle')
  dialog('last')
  DialogBackStack.closeDialog(middle)
  press()
  press()
  press()
  expect(done).toEqual(['middle', 'last', 'first', 'back'])
  expect(() => DialogBackStack.addDialogHandler(undefined as never)).toThrow('handler must be a function')
})
