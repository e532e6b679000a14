import { deployment } from '@/core/base/deployment'
import { copyPicture, copyText } from '@/core/base/host/clipboard'
import { obtainStoragePermission } from '@/core/base/host/permissions'
import { nativeFunction } from '@/core/base/host/plugins'
import { readStored } from '@/core/base/kept/storage'
import { showFail, showSuccess, showText, whileBusy } from '@/core/base/messages'
import { isPC } from '@/core/base/platform'
import { appStore } from '@/core/store'
import { base64ToGallery } from '@/devices/nativeFiles'

export interface MemberCode {
  /** The picture; images take it as their source. */
  wxapp?: string
  /** The company's member card is on. */
  isOpenMemberCard?: boolean
}
/** The code of whoever is signed in, as it was last loaded. */
export const heldMemberCode = () => readStored<MemberCode>('memberCodeObj') ?? {}

async function saveToGallery(picture: string) {
  try {
    await obtainStoragePermission('为了保存会员注册码图片，请同意我们获取存储权限')
  } catch (refusal) {
    return showText((refusal as Error).message || '请先开启存储权限')
  }
  if (!nativeFunction('cordova.plugins.imageTools.base64ToGallery')) return showText('当前环境暂不支持保存图片')
  const options = { prefix: `member_code_${Date.now()}`, mediaScanner: true }
  await whileBusy('正在保存图片...', () => base64ToGallery(picture, options)).then(
    () => showSuccess('图片已保存到相册'),
    () => showFail('保存图片失败，请稍后重试')
  )
}

/** To the clipboard on a PC, to the album on a device. */
export async function copyAsPicture({ wxapp }: MemberCode) {
  if (!wxapp) return showText('会员注册码加载中，请稍后重试')
  await (isPC() ? copyPicture(wxapp, '会员注册码') : saveToGallery(wxapp))
}

/** A link for chats, by which customers take their member card. */
export async function copyInvitation() {
  const { cid, id } = appStore.state.user.userLoginInfo?.userVO ?? {}
  if (!cid || !id) return showText('领卡链接生成失败，请重新登录后重试')
  const base = deployment.memberCardHost.replace(/\/+$/, '')
  const link = `${base}/static/view#vipCard/receiveCard?cid=${encodeURIComponent(cid)}&salerId=${encodeURIComponent(id)}`
  await copyText(link, '领卡链接已复制')
}
