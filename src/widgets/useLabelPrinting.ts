import { getBarcodeDefaultTemplate, type LabelPrintRequest } from '@/api/printing'
import type { Id } from '@/api/replies'
import { isSuccess } from '@/core/base/backend/reply'
import { Constants } from '@/core/base/constants'
import { showFail, whileBusy } from '@/core/base/messages'
import { readTemplateInUse, type TemplateInUse } from '@/core/trade/labels/templateInUse'
import { usePrint } from '@/devices/printing/usePrint'

/** Who has none set is given the basic one. */
const UNSET: TemplateInUse = { isCustom: false, copies: {}, hasRetailPrice: false }

/** None when the request is refused or fails, or brings what can't be read. */
const read = () =>
  getBarcodeDefaultTemplate().then(
    (reply) => {
      const { object } = reply
      if (isSuccess(reply)) return object ? readTemplateInUse(object.orderType, object.jsonContent) : UNSET
      return undefined
    },
    () => undefined
  )

const { printLabel, printLabelForSku, printLabelForCustom } = Constants.PrintType

/** Labels by the template that is in use when they are printed; their screen begins with what it says then. */
export function useLabelPrinting({ gotoPrint } = usePrint()) {
  let template = read()

  /** Another one may be in use since the screen opened: labels that aren't the shop's own would be wasted paper. */
  async function neededTemplate() {
    const found = await whileBusy('', read)
    if (!found) return void showFail('获取标签模板失败，请重试')
    template = Promise.resolve(found)
    return found
  }

  async function printLabels(
    goodsInfos: LabelPrintRequest['goodsInfos'],
    { isSku, storeId }: { isSku: boolean; /** The shop whose prices they carry. */ storeId?: Id }
  ) {
    const inUse = await neededTemplate()
    if (!inUse) return
    const basic = isSku ? printLabelForSku : printLabel
    await gotoPrint({
      printLabelOrderType: inUse.isCustom ? printLabelForCustom : basic,
      goodsInfos: JSON.stringify(goodsInfos),
      ...(storeId !== undefined && { storeId })
    }).catch(() => {
      // The user has been told, and can print again.
    })
  }

  return { template: () => template, neededTemplate, printLabels }
}
