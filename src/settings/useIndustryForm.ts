import { computed, ref } from 'vue'
import { getIndustry, saveIndustryInfo, type IndustryInfo } from '@/api/account'
import { getMerchantCertificate, type MerchantCertificate } from '@/api/company'
import { latest } from '@/core/base/latest'
import { mayOrTell } from '@/core/store/rights'
import { useSettingsForm } from '@/widgets/useSettingsForm'

/** The industry of a company that has one in its own words. */
const OTHER = 17

/** What the company sells: it stands in its certificate. */
export function useIndustryForm() {
  const certificateJSON = ref<MerchantCertificate>({})
  const newest = latest()
  async function loadCertificate(companyName = '') {
    const isNewest = newest()
    const reply = await getMerchantCertificate({ companyName }).catch(() => undefined)
    if (isNewest() && reply?.statusCode === 1 && reply.object?.merchantVO)
      certificateJSON.value = reply.object.merchantVO
  }
  const industryText = computed(() => {
    const { industry, industryAttribute } = certificateJSON.value
    return industry && industryAttribute ? `${industry}(${industryAttribute})` : ''
  })

  const industryInfo = ref<IndustryInfo>()
  async function loadIndustry() {
    const reply = await getIndustry().catch(() => undefined)
    if (reply?.statusCode === 1 && reply.object) industryInfo.value = { ...industryInfo.value, ...reply.object }
  }

  const form = useSettingsForm<Parameters<typeof saveIndustryInfo>[0]>({
    faultOf: ({ industryAttributeId, industryId }) =>
      industryAttributeId || industryId ? undefined : '请选择属性以及行业！',
    send: saveIndustryInfo,
    saved: (): unknown => loadCertificate(form.record?.companyName),
    successText: '保存成功'
  })

  function chooseIndustry(companyName = '') {
    if (!mayOrTell('systemConfigEdit', '权限不足，请联系贵公司负责人授权')) return
    const before = form.record
    form.open('行业属性', async () => {
      // Without an answer the last lists serve.
      await loadIndustry()
      if (!industryInfo.value) return undefined
      const { industryAttributeId, industryId } = certificateJSON.value
      const own = industryInfo.value.customizeIndustry?.name && OTHER
      return {
        companyName,
        industryAttributeId: industryAttributeId || before?.industryAttributeId,
        industryId: industryId || own || before?.industryId
      }
    })
  }

  return { form, industryInfo, industryText, loadCertificate, loadIndustry, chooseIndustry }
}
