import { omit } from 'es-toolkit'
import type { CertificateInfo } from '../../src/api/register.ts'
import { refuse } from '../refusal.ts'
import type { Sale, Shop, VoucherOrder } from './types.ts'

/* Vouchers that customers have bought on another platform: that platform and what the books make of them in one. */

export const VOUCHERS = 800
/** Only this shop is bound to the platform. */
export const VOUCHER_SHOP = { storeId: 1, poiId: '6601001' }
/** Takes what the platform pays the shop. */
const ACCOUNT = { id: 6, name: '抖音团购' }

export const receivedAmountConfig = {
  douyinCouponReceivedAmountEnabled: true,
  douyinCouponAccountId: ACCOUNT.id,
  douyinCouponAccountName: ACCOUNT.name
}

/** The order as a look-up tells it, with what can still be used of it. */
export const voucherInfo = ({ orderId, code, certificates }: VoucherOrder): CertificateInfo => ({
  ...receivedAmountConfig,
  orderId,
  code,
  encryptedData: `E-${code}`,
  verifyToken: `T-${orderId}`,
  poiId: VOUCHER_SHOP.poiId,
  comStoreId: VOUCHER_SHOP.storeId,
  certificateList: certificates.filter(({ usedBy }) => !usedBy).map((certificate) => omit(certificate, ['usedBy']))
})

export const findVoucherOrder = (shop: Shop, orderId: string) =>
  shop.voucherOrders.find((order) => order.orderId === orderId)

/** Why the platform doesn't take it. */
export function voucherFault(certificate?: VoucherOrder['certificates'][number]) {
  if (!certificate) return '券不存在'
  if (certificate.usedBy) return '券已被使用'
  return (certificate.expireTime ?? Infinity) < Date.now() ? '券已过期' : undefined
}

/** The vouchers that a sale names. */
const vouchersOf = (shop: Shop, { reductions }: Sale) =>
  reductions.flatMap(({ type, vouchers }) =>
    type !== VOUCHERS || !vouchers
      ? []
      : (JSON.parse(vouchers) as CertificateInfo[]).flatMap(({ orderId, certificateList }) =>
          certificateList.map(({ certificateId }) =>
            findVoucherOrder(shop, orderId)?.certificates.find((one) => one.certificateId === certificateId)
          )
        )
  )

/** A sale paid by scan has redeemed its vouchers before; any other redeems them itself. */
export function checkVouchers(shop: Shop, sale: Sale, mustBeRedeemed: boolean) {
  for (const voucher of vouchersOf(shop, sale)) {
    const fault = voucherFault(voucher) ?? (mustBeRedeemed && !voucher?.verifyId ? '券还没有核销' : undefined)
    if (fault) refuse(`抖音券核销失败：${fault}`, 11001, shop.voucherOrders.map(voucherInfo))
  }
}

export const redeem = (voucher: VoucherOrder['certificates'][number]) =>
  (voucher.verifyId ??= `V-${voucher.certificateId}`)

export function useVouchers(shop: Shop, sale: Sale) {
  for (const voucher of vouchersOf(shop, sale)) {
    redeem(voucher!)
    voucher!.usedBy = sale.sn
  }
}

/** The customer can use them again. */
export function giveBackVouchers(shop: Shop, sale: Sale) {
  for (const voucher of vouchersOf(shop, sale)) {
    delete voucher?.verifyId
    delete voucher?.usedBy
  }
}
