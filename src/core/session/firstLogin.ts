import { saveCompanyRecord, type CompanyInfo } from '@/api/company'
import { refreshAccRecource } from '@/api/session'
import { initSysConfig } from './industryDefaults'

/** What every new company starts with here, whatever its industry. */
const DEFAULTS = [
  { configKey: 'saleNegativeStore', configValue: 1 },
  { configKey: 'goodsSngennerator', configValue: JSON.stringify({ enable: 1, length: 5 }) },
  { configKey: 'orderIndividualTraveler', configValue: 1 },
  { configKey: 'orderDefaultClient', configValue: 'anonymous' },
  { configKey: 'retailInterface', configValue: 1 }
]

/** Settings of a company that has just registered. None of them is worth keeping its owner waiting outside. */
export async function applyFirstLoginDefaults(company: CompanyInfo | null, industry: string) {
  try {
    await initSysConfig(industry)
    const { statusCode } = await refreshAccRecource()
    if (statusCode === 1 && company)
      await saveCompanyRecord({ company: JSON.stringify(company), companyConfig: JSON.stringify(DEFAULTS) })
  } catch (failure) {
    console.error(failure)
  }
}
