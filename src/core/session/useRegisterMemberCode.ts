import { ref } from 'vue'
import { createWxaQrcodeBase64, getCompanyReleaseLastVersion } from '@/api/members'
import { appStore } from '@/core/store'
import { keepText } from '@/core/store/keepText'

/** The QR code by which customers join as members, with the signed-in user as the person who invites them. */
export function useRegisterMemberCode() {
  /** The picture of the code; images take it as their source. */
  const wxapp = ref('')
  /** The company's member card is on. */
  const isOpenMemberCard = ref(false)

  async function getRegisterMemberCodeImg() {
    const { id, cid } = appStore.state.user.userLoginInfo!.userVO!
    const { statusCode } = await getCompanyReleaseLastVersion(cid)
    const code = await createWxaQrcodeBase64({ salerId: id }, cid, statusCode === 1, {
      sourceParam: 'scanMembershipCode'
    }).catch(() => undefined)
    wxapp.value = code?.object?.base64 ?? ''
    isOpenMemberCard.value = code?.object?.memberCardVO?.status === 1
    return { wxapp: wxapp.value, isOpenMemberCard: isOpenMemberCard.value }
  }

  return { wxapp, isOpenMemberCard, getRegisterMemberCodeImg }
}

/** Loads the code for the screens that show it. A failure leaves the one that is held; an empty text where there is none. */
export async function keepRegisterMemberCode() {
  const code = await useRegisterMemberCode()
    .getRegisterMemberCodeImg()
    .catch(() => undefined)
  if (code?.wxapp || !localStorage.getItem('memberCodeObj')) keepText('memberCodeObj', code ? JSON.stringify(code) : '')
}
