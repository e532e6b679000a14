import { getCompanyConfigJson, saveCompanyRecord, type CompanyConfig } from '@/api/company'
import { accepted } from '@/core/base/backend/reply'
import { appStore } from '@/core/store'
import { useShownForm } from './useShownForm'

/** The company's record, with its settings, which are saved along with it as they are. */
export function useCompanyForm(loaded: (companyName?: string) => unknown) {
  async function fetchCompany() {
    const { object } = accepted(await getCompanyConfigJson())
    if (object) void loaded(object.company.comName)
    return object
  }

  const send = ({ company, companyConfigList }: CompanyConfig) =>
    saveCompanyRecord({ company: JSON.stringify(company), companyConfig: JSON.stringify(companyConfigList) })

  // The menu shows the logo. A failure has been told.
  const renewMenu = () => appStore.dispatch('user/GetUserLoginInfo').catch(() => {})

  const company = useShownForm('公司信息', fetchCompany, send, renewMenu)

  /** A chosen logo is saved at once, with all that has been typed. */
  async function saveLogo(logo: string) {
    const { form } = company
    if (!form.record) return
    form.record.company.logo = logo
    if (await form.save()) form.visible = false
  }

  return { ...company, saveLogo }
}
