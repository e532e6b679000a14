import type { Identity } from '../identity'
import type { RfidReading } from '../rfid/reading'

const SHOWN = 6

function questionAbout({ missingCodes, isRoundEmpty }: Pick<RfidReading, 'missingCodes' | 'isRoundEmpty'>) {
  const missing = missingCodes()
  if (missing.length) {
    const names = missing.slice(0, SHOWN).map(({ name }) => name ?? '')
    const more = missing.length > SHOWN ? ` 等 ${missing.length} 件` : ''
    return {
      title: '缺码提示',
      message: `当前单据存在 ${missing.length} 件无唯一码商品：\n${names.join(' · ')}${more}\n是否继续结算？`,
      confirmButtonText: '继续结算',
      cancelButtonText: '返回补扫'
    }
  }
  if (!isRoundEmpty()) return undefined
  return {
    title: '没有读到标签',
    message:
      '这一单开过 RFID 扫描，但一枚标签都没读到（可能是石雀助手没启动、设备没在读，或标签还没绑定商品）。单据里可能少了 RFID 商品，是否继续？',
    confirmButtonText: '继续结算',
    cancelButtonText: '返回检查'
  }
}

/** The cashier goes on although tags are missing; true also where none are. */
export async function missingTagsAccepted(
  { confirmed }: Pick<Identity, 'confirmed'>,
  rfid: Pick<RfidReading, 'missingCodes' | 'isRoundEmpty' | 'makeUp'>
) {
  const question = questionAbout(rfid)
  // Whoever goes back reads the tags of the pieces that are there. A sale that ends meanwhile takes this with it.
  rfid.makeUp(Boolean(question))
  if (question && !(await confirmed(question))) return false
  rfid.makeUp(false)
  return true
}
