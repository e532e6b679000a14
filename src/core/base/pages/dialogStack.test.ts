import { expect, test } from 'vitest'
import { ref, type Ref } from 'vue'
import { DialogBackStack } from './dialogStack'

test('a press closes the topmost on show; one that stays open takes the next press too', async () => {
  const closed: string[] = []
  let isPageOnShow = false
  let answer = true
  const dialog = (name: string, isOnShow?: () => boolean) =>
    DialogBackStack.addDialogHandler(() => void closed.push(name), isOnShow)
  dialog('first')
  const middle = dialog('middle')
  DialogBackStack.addDialogHandler(async () => {
    closed.push('asks')
    dialog('question')
    return answer
  })
  dialog('in the background', () => isPageOnShow)
  DialogBackStack.closeDialog(middle)

  const press = async () => {
    const { length } = closed
    const taken = Boolean(DialogBackStack.popDialogHandler())
    await Promise.resolve()
    await Promise.resolve()
    return taken && closed.slice(length).join()
  }
  expect([await press(), await press()]).toEqual(['asks', 'question'])
  answer = false
  expect([await press(), await press(), await press(), await press()]).toEqual(['asks', 'question', 'first', false])
  isPageOnShow = true
  expect([await press(), await press()]).toEqual(['in the background', false])
  expect(() => DialogBackStack.addDialogHandler(undefined as never)).toThrow('handler must be a function')
})

test('a bubble closes first, and covers nothing', () => {
  const [sheet, popup] = [ref(false), ref(false)]
  const closed: string[] = []
  const add = (name: string, isCovered: Ref<boolean> | null) =>
    DialogBackStack.addDialogHandler(() => void closed.push(name), undefined, isCovered)
  add('sheet', sheet)
  add('bubble', null)
  expect(sheet.value).toBe(false)
  add('popup', popup)
  expect(sheet.value).toBe(true)
  for (let press = 0; press < 3; press++) DialogBackStack.popDialogHandler()
  expect(closed).toEqual(['popup', 'bubble', 'sheet'])
})
