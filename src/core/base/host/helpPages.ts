import { deployment } from '../deployment'
import { openLink } from './links'

const openHelp = (page: string) => openLink(`${deployment.helpHost}/mms/m/help/${page}`, true)

export const openServiceTerms = () => openHelp('help-detail-1161.html')
export const openPrivacyAgreement = () => openHelp('help-detail-1756.html')
/** The form by which users ask to have their account deleted. */
export const openAccountCancellation = () => openHelp('account-cancellation.html')
