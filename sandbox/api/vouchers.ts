/*
 * Plays the voucher platform: looks vouchers up, redeems them and cancels redemptions. Redeeming
 * yields a verify_id, which cancelling must present again together with the certificate's id. The
 * state is kept on the certificates of the shop's voucher orders.
 */
import { ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import {
  findVoucherOrder,
  receivedAmountConfig,
  redeem,
  VOUCHER_SHOP,
  voucherFault,
  voucherInfo
} from '../shop/vouchers.ts'

const DOUYIN = '/explatform/douyin/'

interface Redemption {
  certificate_batch_verify_list: { encrypted_codes: string[]; order_id: string; verify_token: string }[]
}

export const vouchers: Endpoints = {
  [`${DOUYIN}getComStorePoiList.ac`]: answers('getComStorePoiList', ({ query }: Call) =>
    ok(Number(query.comStoreId) === VOUCHER_SHOP.storeId ? [{ poiId: VOUCHER_SHOP.poiId }] : [])
  ),
  [`${DOUYIN}getCouponReceivedAmountConfig.ac`]: answers('getCouponReceivedAmountConfig', () =>
    ok(receivedAmountConfig)
  ),
  // The link of a voucher's picture ends with its code.
  [`${DOUYIN}getCertificateInfo.ac`]: answers('getCertificateInfo', ({ shop, body }: Call) => {
    // A code given outright comes first. Empty pieces are dropped, so a link ending in 'AB12/'
    // still gives 'AB12'.
    const code = body.code ?? body.codeUrl?.split('/').filter(Boolean).pop()
    return ok(voucherInfo(shop.voucherOrders.find((order) => order.code === code) ?? refuse('券码不存在')))
  }),
  [`${DOUYIN}verifyCertificate.ac`]: answers('verifyCertificate', ({ shop, body }: Call<Redemption>) => {
    // Codes that aren't found stay in the list without a voucher, so that the check below sees
    // them too.
    const wanted = body.certificate_batch_verify_list.flatMap(({ order_id, encrypted_codes }) =>
      encrypted_codes.map((code) => ({
        order_id,
        voucher: findVoucherOrder(shop, order_id)?.certificates.find(({ encryptedCode }) => encryptedCode === code)
      }))
    )
    // Every voucher is checked before the first is redeemed, so one fault leaves the whole batch
    // untouched.
    const fault = wanted.map(({ voucher }) => voucherFault(voucher)).find(Boolean)
    // A fault is reported inside a successful reply, by its error_code, and not as a refusal.
    if (fault) return ok({ data: { error_code: 1, description: fault } })
    const verify_results = wanted.map(({ order_id, voucher }) => ({
      order_id,
      certificate_id: String(voucher!.certificateId),
      verify_id: redeem(voucher!)
    }))
    return ok({
      data: { error_code: 0, description: 'success' },
      certificate_verify_resp_list: [{ data: { verify_results } }]
    })
  }),
  [`${DOUYIN}cancelCertificate.ac`]: answers(
    'cancelCertificate',
    ({ shop, body }: Call<{ certificate_id: unknown; verify_id: unknown }>) => {
      const voucher = shop.voucherOrders
        .flatMap(({ certificates }) => certificates)
        .find(({ certificateId }) => String(certificateId) === String(body.certificate_id))
      // Cancelling needs a redeemed voucher, the verify_id of that redemption, and no use recorded
      // in usedBy.
      if (!voucher?.verifyId || voucher.verifyId !== body.verify_id || voucher.usedBy) refuse('撤销失败')
      // Without its verifyId the voucher counts as not redeemed, and cancelling it again is
      // refused.
      delete voucher.verifyId
      return ok()
    }
  )
}
