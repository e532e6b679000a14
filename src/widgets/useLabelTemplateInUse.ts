import { getBarcodeDefaultTemplate } from '@/api/printing'
import { showFail, whileBusy } from '@/core/base/messages'
import { readTemplateInUse, type TemplateInUse } from '@/core/trade/labels/templateInUse'

/** Who has none set is given the basic one. */
const UNSET: TemplateInUse = { isCustom: false, copies: {}, hasRetailPrice: false }

/** None when the request fails, of which it has told, or brings what can't be read. */
const read = () =>
  getBarcodeDefaultTemplate().then(
    ({ statusCode, object }) =>
      statusCode === 1 && object ? readTemplateInUse(object.orderType, object.jsonContent) : UNSET,
    () => undefined
  )

/** The label template in use, as it is when a screen with labels opens. */
export function useLabelTemplateInUse() {
  let template = read()
  return {
    known: () => template,
    /** To print by it. One that couldn't be had is asked for again: other labels than the shop's own are wasted paper. */
    async needed() {
      const known = await template
      if (known) return known
      template = read()
      const found = await whileBusy('', () => template)
      if (!found) showFail('获取标签模板失败，请重试')
      return found
    }
  }
}
