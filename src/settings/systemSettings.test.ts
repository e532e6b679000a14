import { expect, test } from 'vitest'
import { readSystemSettings, systemSettingsFault, systemSettingsToSave, type SystemSettings } from './systemSettings'

const company = { comName: '青禾服饰', createTime: 1 }
const settingsOf = (entries: Record<string, string | null>) =>
  readSystemSettings({
    company,
    companyConfigList: Object.entries(entries).map(([configKey, configValue]) => ({ configKey, configValue }))
  })

test('a company that has set nothing saves what holds for it anyway', () => {
  const { company: savedCompany, companyConfig } = systemSettingsToSave(settingsOf({ warnNumberTop: null }))
  expect(JSON.parse(savedCompany)).toEqual(company)
  expect(JSON.parse(companyConfig)).toEqual([
    { configKey: 'goodsSngennerator', configValue: '{"enable":2,"prefix":"","length":1}' },
    { configKey: 'orderIndividualTraveler', configValue: 0 },
    { configKey: 'orderDefaultClient', configValue: 'anonymous' },
    { configKey: 'orderDefaultSaler', configValue: '2' },
    { configKey: 'fastPayment', configValue: 0 },
    { configKey: 'saleNegativeStore', configValue: 1 },
    { configKey: 'overReturnTipAvailable', configValue: 1 },
    { configKey: 'returnGoodValidDay', configValue: 7 },
    { configKey: 'warnNumberTop', configValue: '' },
    { configKey: 'warnNumberLow', configValue: '' }
  ])
})

test('what the till does not know of a stored setting goes back with it', () => {
  const settings = settingsOf({
    goodsSngennerator: '{"enable":"1","prefix":"LH","length":4,"step":5}',
    orderDefaultClient: '',
    orderDefaultSaler: '9',
    fastPayment: '1',
    returnGoodValidDay: ''
  })
  expect(settings.goodsSngennerator).toEqual({ enable: 1, prefix: 'LH', length: 4, step: 5 })
  expect(settings).toMatchObject({
    orderDefaultClient: '',
    orderDefaultSaler: '9',
    fastPayment: 1,
    returnGoodValidDay: ''
  })
})

const rule = (enable: number, length: number | string, prefix = '') => ({
  goodsSngennerator: { enable, prefix, length }
})
const limits = (warnNumberTop: number | string, warnNumberLow: number | string) => ({ warnNumberTop, warnNumberLow })
const LENGTH = '数字长度必须是小于等于128的正整数！'
const ORDER = '库存下限必须小于库存上限'
const TOO_MUCH = '库存上限或下限不能大于十万'
const NEGATIVE = '库存上限或下限不能小于0'

test.each<[Partial<SystemSettings>, string | undefined]>([
  [rule(2, '', 'A-1'), '前缀必须由字母或数字组成！'],
  [rule(2, 129), undefined],
  [rule(1, 128, 'aZ9'), undefined],
  [rule(1, 129), LENGTH],
  [rule(1, 0), LENGTH],
  [rule(1, '012'), LENGTH],
  [rule(1, ''), LENGTH],
  [limits('', ''), undefined],
  [limits('', 5), undefined],
  [limits('10', '9'), undefined],
  [limits(5, 5), undefined],
  [limits(5, 6), ORDER],
  [limits(-1, ''), ORDER],
  [limits(100_001, 1), TOO_MUCH],
  [limits('', 100_001), TOO_MUCH],
  [limits(5, -1), NEGATIVE],
  [limits('', '-'), NEGATIVE]
])('%o: %s', (change, fault) => expect(systemSettingsFault({ ...settingsOf({}), ...change })).toBe(fault))
