import QRCode from 'qrcode'
import { ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'

const CLIENT = '/admin/inner/client/'

export const members: Endpoints = {
  [`${CLIENT}item/getAllClientItems.ac`]: answers('getAllClientItems', ({ shop, query }: Call) =>
    shop.memberCategories.filter(({ priceStatus }) => !query.priceEnable || priceStatus)
  ),

  [`${CLIENT}isOpenRecentScanMembershipCode.ac`]: answers('isOpenRecentScanMembershipCode', ({ shop }: Call) =>
    ok(shop.settings.newRegisterMemberTipsShow === '1')
  ),
  // The mini program that takes deposits is not released; the common code is asked for.
  '/push/wxa/deposit/is/getCompanyReleaseLastVersion.ac': answers('getCompanyReleaseLastVersion', () =>
    refuse('尚未发布')
  ),
  '/memberCard/common/createWxaQrcodeBase64.ac': answers('createWxaQrcodeBase64', async ({ shop, query }: Call) =>
    ok({
      base64: await QRCode.toDataURL(`https://member.example/${shop.company.id}?saler=${query.salerId}`, { margin: 1 }),
      memberCardVO: { status: 1 }
    })
  )
}
