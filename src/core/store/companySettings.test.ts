import { expect, test, vi } from 'vitest'
import { computed } from 'vue'
import type { CompanyConfigKey } from './companyConfigKeys'
import { companySetting, stockBasis, transferMayGoNegative } from './companySettings'
import { appStore } from './index'

vi.mock('@/core/base/log', () => ({ setLog: vi.fn(), logAbout: vi.fn() }))

const company = (settings: Partial<Record<CompanyConfigKey, string | number | null>>, createTime?: number) =>
  appStore.commit('user/SET_COMPANY_CONFIG', {
    company: { createTime },
    companyConfigList: Object.entries(settings).map(([configKey, configValue]) => ({ configKey, configValue }))
  })

test.each<[CompanyConfigKey, absent: unknown, stored: [value: string | number | null, means: unknown][]]>([
  [
    'saleMultiSelectSaler',
    false,
    [
      ['1', true],
      [1, true],
      ['2', false],
      ['', false]
    ]
  ],
  [
    'fastPayment',
    false,
    [
      ['1', true],
      ['0', false]
    ]
  ],
  [
    'orderIndividualTraveler',
    false,
    [
      ['2', true],
      ['0', false],
      ['', false]
    ]
  ],
  [
    'saleNegativeStore',
    true,
    [
      ['1', true],
      ['2', false],
      [null, true]
    ]
  ],
  [
    'overReturnTipAvailable',
    true,
    [
      ['0', false],
      [1, true]
    ]
  ],
  [
    'orderDefaultClient',
    'anonymous',
    [
      ['', ''],
      ['last', 'last'],
      [null, 'anonymous']
    ]
  ],
  [
    'orderDefaultSaler',
    '2',
    [
      ['', '2'],
      ['3', '3']
    ]
  ],
  ['returnGoodValidDay', 7, [['30', 30]]],
  [
    'warnNumberTop',
    '',
    [
      ['', ''],
      ['0', 0],
      ['12', 12]
    ]
  ],
  [
    'retailPriceCustomName',
    '零售价',
    [
      ['', '零售价'],
      ['吊牌价', '吊牌价']
    ]
  ],
  [
    'notUsePoints',
    false,
    [
      ['{"salesPromotion":{"enable":0}}', true],
      ['{"salesPromotion":{"enable":null}}', true],
      ['{"salesPromotion":{"enable":1}}', false],
      ['{"salesPromotion":{}}', false],
      ['off', false]
    ]
  ],
  [
    'goodsSngennerator',
    { enable: 2, prefix: '', length: 1 },
    [['{"enable":1,"length":5}', { enable: 1, prefix: '', length: 5 }]]
  ]
])('%s', (key, absent, stored) => {
  company({})
  expect(companySetting(key)).toEqual(absent)
  for (const [value, means] of stored) {
    company({ [key]: value })
    expect([value, companySetting(key)]).toEqual([value, means])
  }
})

test('transfers go below zero only where the company has said so', () => {
  const answers = [{}, { saleNegativeStore: '1' }, { saleNegativeStore: '2' }].map((settings) => {
    company(settings)
    return transferMayGoNegative()
  })
  expect(answers).toEqual([false, true, false])
})

test('the stock figure that counts follows the settings, and for older companies their age', () => {
  const basis = computed(stockBasis)
  const before = new Date(2022, 8, 4, 23, 59).getTime()
  const after = new Date(2022, 8, 5).getTime()
  const cases: [Parameters<typeof company>[0], number | undefined, string][] = [
    [{ storedNumberJudgeWay: 'currentNumber' }, before, ''],
    [{ woutOrWinStore: '1', storedNumberJudgeWay: 'currentNumber' }, before, 'currentNumber'],
    [{ woutOrWinStore: '1' }, before, 'availableNumber'],
    [{ woutOrWinStore: '1' }, after, 'currentNumber'],
    [{ woutOrWinStore: '1' }, undefined, 'currentNumber']
  ]
  for (const [settings, createTime, expected] of cases) {
    company(settings, createTime)
    expect(basis.value).toBe(expected)
  }
})
