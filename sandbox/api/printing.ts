import type {
  LabelPrintRequest,
  LabelTemplate,
  OrderPrintRequest,
  PrintCommand,
  ReceiptTemplate
} from '../../src/api/printing.ts'
import { noteRendered } from '../desk/desks.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { renderLabels } from '../printers/labels.ts'
import {
  deleteLabelTemplate,
  labelTemplateInUse,
  labelTemplates,
  ticketTemplate,
  saveLabelTemplate,
  saveReceiptTemplate
} from '../printers/templates.ts'
import { attributes } from '../shop/goodsAttributes.ts'
import { renderTicket } from '../printers/ticket.ts'

const TEMPLATE = '/admin/system/printTemplate/'
const LABEL = '/cloudprint/cmd/is/'

function command(call: Call<unknown>, rendered: PrintCommand) {
  noteRendered(call, rendered.cmdContent)
  return ok(rendered)
}

export const printing: Endpoints = {
  '/cloudprint/order/is/v2/getPrinterCommand.ac': answers('getOrderPrinterCommand', (call: Call<OrderPrintRequest>) =>
    command(call, renderTicket(call.shop, call.body))
  ),
  '/cloudprint/barcode/is/getPrinterCommand.ac': answers('getBarcodePrinterCommand', (call: Call<LabelPrintRequest>) =>
    command(call, { cmdContent: renderLabels(call.shop, call.user, call.body) })
  ),

  [`${TEMPLATE}getOnePrintTemplateMobile.ac`]: answers('getOnePrintTemplateMobile', ({ shop, query }: Call) =>
    ok(ticketTemplate(shop, Number(query.orderType)))
  ),
  [`${TEMPLATE}printTemplateMobileSaveOrUpdate.ac`]: needs(
    'printTemplateEdit',
    answers('savePrintTemplateMobile', ({ shop, body }: Call<ReceiptTemplate>) => ok(saveReceiptTemplate(shop, body)))
  ),
  [`${LABEL}getTscTemplates.ac`]: answers('getTscTemplates', ({ shop }: Call) => ok(labelTemplates(shop))),
  [`${LABEL}getOneTscTemplate.ac`]: answers('getOneTscTemplate', ({ shop, body }: Call<Partial<LabelTemplate>>) =>
    ok(
      labelTemplates(shop).find(
        ({ id, templateType }) => templateType === body.templateType || [body.id, body.templateType].includes(`${id}`)
      ) ?? refuse('找不到标签模板')
    )
  ),
  [`${LABEL}saveTscTemplate.ac`]: needs(
    'printTemplateEdit',
    answers('saveTscTemplate', ({ shop, body }: Call<LabelTemplate>) => ok(saveLabelTemplate(shop, body)))
  ),
  [`${LABEL}deleteTemplate.ac`]: needs(
    'printTemplateEdit',
    answers('deleteTscTemplate', ({ shop, query }: Call) => ok(deleteLabelTemplate(shop, Number(query.id))))
  ),
  [`${LABEL}getBarcodeDefaultTemplate.ac`]: answers('getBarcodeDefaultTemplate', ({ shop, user }: Call) =>
    ok(labelTemplateInUse(shop, user))
  ),
  '/admin/inner/goodsattribute/queryListEnable.ac': answers('queryGoodsAttributeListEnable', () =>
    ok(attributes.map(({ name, columnName }) => ({ name, columnName })))
  ),

  // The company's register knows the printers that it has sold.
  '/ths/is/printer/getExistPrinterByMacAndSn.ac': answers('getExistPrinterByMacAndSn', ({ query }: Call) =>
    ok({ brand: 'LH', macAddress: query.macAddress, modelNumber: 'T80', deviceNumber: query.sn })
  )
}
