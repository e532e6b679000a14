import { saveCompanyConfigList } from '@/api/company'
import { getCdnJson } from '@/api/content'

/* What a new company starts with: every setting there is, as its industry usually wants it. */

const CATALOGUE = '/dms/prod/companySettings.json'
const PRESETS = '/dms/prod/industryPresets.json'

interface Setting {
  configKey: string
  configValue?: string
}
interface CatalogueRecord {
  configGroups: { configs: Setting[] }[]
}
interface Preset {
  industry: string
  industryAttribute: string
  configlist: Setting[]
}

/** Writes the settings of an industry; resolves when they are on their way. */
export async function initSysConfig(industry = '服装鞋帽', industryAttribute = '零售') {
  const [catalogue, presets] = await Promise.all([
    getCdnJson<CatalogueRecord[]>(CATALOGUE),
    getCdnJson<Preset[]>(PRESETS)
  ])
  const presetOf = (name: string) =>
    presets.filter((preset) => preset.industryAttribute === industryAttribute && preset.industry === name).pop()
      ?.configlist ?? []
  const usual = [...presetOf(industry), ...presetOf('默认')]
  const settings = catalogue
    .flatMap(({ configGroups }) => configGroups.flatMap(({ configs }) => configs))
    .map(({ configKey }) => ({
      configKey,
      configValue: usual.find((setting) => setting.configKey === configKey)?.configValue || ''
    }))
  saveCompanyConfigList(settings).catch(() => {})
}
