import { expect, test } from 'vitest'
import { openPage, takeHandOver } from './navigation'

test('a page is handed what belongs to this visit, once', () => {
  openPage('CashRegister', { scanBarcode: 'the guard has refused it' })
  openPage('CashRegister')
  expect(takeHandOver('CashRegister')).toEqual({})

  openPage('CashRegister', { scanBarcode: '6901234567892' })
  expect(takeHandOver('CashRegister')).toEqual({ scanBarcode: '6901234567892' })
  expect(takeHandOver('CashRegister')).toEqual({})
})
