import QRCode from 'qrcode'
import { ok, type Call, type Endpoints } from '../http.ts'
import { refuse } from '../refusal.ts'

const CLIENT = '/admin/inner/client/'

export const members: Endpoints = {
  [`${CLIENT}item/getAllClientItems.ac`]: ({ shop, query }: Call) =>
    shop.memberCategories.filter(({ priceStatus }) => !query.priceEnable || priceStatus),

  [`${CLIENT}isOpenRecentScanMembershipCode.ac`]: ({ shop }: Call) =>
    ok(shop.settings.newRegisterMemberTipsShow === '1'),
  // The mini program that takes deposits is not released; the common code is asked for.
  '/push/wxa/deposit/is/getCompanyReleaseLastVersion.ac': () => refuse('尚未发布'),
  '/memberCard/common/createWxaQrcodeBase64.ac': async ({ shop, query }: Call) =>
    ok({
      base64: await QRCode.toDataURL(`https://member.example/${shop.company.id}?saler=${query.salerId}`, { margin: 1 }),
      memberCardVO: { status: 1 }
    })
}
