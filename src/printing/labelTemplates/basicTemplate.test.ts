import { expect, test } from 'vitest'
import { basicFaultOf, basicFormOf, basicSettingOf } from './basicTemplate'

test('what the stored setting leaves open is as in a new one, but a gap of zero stays', () => {
  const fresh = basicFormOf()
  expect(fresh.checkColumns).toEqual(['goodsName', 'goodsSn', 'color', 'size', 'price', 'barCode'])
  expect(fresh.printObj).toMatchObject({ labelType: 'normal', barCodeType: '128', gap: 3, times: '' })
  const stored = { id: 4, barCodePrice: 'tradePrice', gap: 0, width: '', textAlign: 'right', printAsCurrentNum: true }
  const { printObj, checkColumns } = basicFormOf({ printObj: stored })
  expect(checkColumns).toEqual([])
  expect(printObj).toEqual({ ...fresh.printObj, id: 4, gap: 0, textAlign: 'right', printAsCurrentNum: true })
  expect(basicFormOf({ printObj: { gap: '' } }).printObj.gap).toBe(3)
  const chosen = ['barCode', 'gone', 'comName']
  expect(basicSettingOf({ printObj, checkColumns: chosen }).checkColumns).toEqual(['comName', 'barCode'])
})

test.each([
  [{ gap: '' }, undefined],
  [{ width: 4, height: 201 }, undefined],
  [{ labelType: 'diy', width: '4', height: 30 }, '标签宽度需要大于等于5小于等于110的整数'],
  [{ labelType: 'diy', width: '110', height: '201' }, '标签高度度需要大于等于5小于等于200的整数'],
  [{ labelType: 'diy', width: '5', height: '200' }, undefined],
  [{ paperType: 'BLINE', blineHeight: '' }, '请检查 黑标高度'],
  [{ paperType: 'BLINE', blineHeight: '2' }, undefined]
])('a basic label with %j', (more, fault) => {
  const { printObj, checkColumns } = basicFormOf()
  expect(basicFaultOf({ printObj: { ...printObj, ...more }, checkColumns })).toBe(fault)
})
