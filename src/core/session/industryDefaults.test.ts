import { expect, test, vi } from 'vitest'
import { saveCompanyConfigList } from '@/api/company'
import { getCdnJson } from '@/api/content'
import { initSysConfig } from './industryDefaults'

vi.mock('@/api/company', () => ({ saveCompanyConfigList: vi.fn(() => Promise.reject(new Error())) }))
vi.mock('@/api/content', () => ({ getCdnJson: vi.fn() }))

const settings = (record: Record<string, string>) =>
  Object.entries(record).map(([configKey, configValue]) => ({ configKey, configValue }))

const catalogue = [{ configGroups: [{ configs: settings({ a: '', b: '' }) }, { configs: settings({ c: '' }) }] }]
const presets = [
  { industryAttribute: '零售', industry: '默认', configlist: settings({ a: '1', b: '1' }) },
  { industryAttribute: '零售', industry: '鞋', configlist: settings({ a: 'old' }) },
  { industryAttribute: '零售', industry: '鞋', configlist: settings({ a: '2' }) },
  { industryAttribute: '批发', industry: '鞋', configlist: settings({ a: '3', c: '3' }) }
]

test.each([
  ['鞋', { a: '2', b: '1', c: '' }],
  ['花店', { a: '1', b: '1', c: '' }]
])('%s', async (industry, expected) => {
  vi.mocked(getCdnJson).mockResolvedValueOnce(catalogue).mockResolvedValueOnce(presets)
  await initSysConfig(industry)
  expect(saveCompanyConfigList).toHaveBeenLastCalledWith(settings(expected))
})

test('without both files nothing is saved', async () => {
  vi.mocked(saveCompanyConfigList).mockClear()
  vi.mocked(getCdnJson).mockResolvedValueOnce(catalogue).mockRejectedValueOnce(new Error('offline'))
  await expect(initSysConfig()).rejects.toThrow('offline')
  expect(saveCompanyConfigList).not.toHaveBeenCalled()
})
