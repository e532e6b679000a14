import { deployment } from '@/core/base/deployment'
import { openLink } from '@/core/base/links'

const openHelp = (page: string) => openLink(`${deployment.helpHost}/mms/m/help/${page}`, true)

export const openServiceTerms = () => openHelp('help-detail-1161.html')
export const openPrivacyAgreement = () => openHelp('help-detail-1756.html')
