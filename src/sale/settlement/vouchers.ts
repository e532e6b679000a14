import { computed, shallowRef, watch } from 'vue'
import {
  type CertificateInfo,
  type CouponReceivedAmountConfig,
  getComStorePoiList,
  getCouponReceivedAmountConfig,
  verifyCertificate
} from '@/api/register'
import { SILENT } from '@/api/rows'
import { answerTo } from '@/core/base/backend/answer'
import { isSameId } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showText } from '@/core/base/messages'
import { Decimal, money } from '@/core/base/money'
import { isSystem, register, unregisterBySource, updateAmount } from '@/core/trade/systemAccounts'
import {
  couponRecord,
  type DouYinCouponRecord,
  receivedWithQuantity,
  requestedVouchers,
  usedCertificates,
  verifiedCount,
  type VoucherOrder,
  voucherAmounts
} from '@/core/trade/vouchers'
import type { Priced } from '../bundles/priced'

const SOURCE = 'douyinCoupon'

/**
 * Vouchers of the Douyin platform that pay part of this sale: one part lowers what is due, the other the platform pays
 * the shop, into an account of its own.
 */
export function useVouchers({ header, customer }: Priced) {
  /** By the platform's order, in the order in which they were looked up. */
  const couponMap = shallowRef<ReadonlyMap<string, DouYinCouponRecord>>(new Map())
  const records = computed(() => [...couponMap.value.values()])
  const amounts = computed(() => voucherAmounts(records.value))

  // ---- The account that takes what the platform pays

  /** The company's settings, once they are known. */
  const settings = shallowRef<CouponReceivedAmountConfig>()
  /** What holds for the vouchers in this sale: the settings, or what the last look-up has said. */
  const account = shallowRef<CouponReceivedAmountConfig>({})
  const isReceived = computed(() => Boolean(account.value.douyinCouponReceivedAmountEnabled))
  const douYinReceivedAmount = computed(() => (isReceived.value ? amounts.value.receivedAmount : 0))
  const douYinLockedSystemAccountId = computed(() =>
    settings.value?.douyinCouponReceivedAmountEnabled ? (settings.value.douyinCouponAccountId ?? null) : null
  )

  let loading: Promise<void> | undefined
  /** A failure is silent: whoever needs the settings next asks again. */
  function loadCouponAccountConfig() {
    if (settings.value) return Promise.resolve()
    loading ??= getCouponReceivedAmountConfig()
      .then(({ statusCode, object }) => {
        if (statusCode === 1 && object) settings.value = object
      })
      .catch(() => {})
      .finally(() => void (loading = undefined))
    return loading
  }
  async function applyCouponAccountConfig() {
    await loadCouponAccountConfig()
    if (settings.value) account.value = douYinLockedSystemAccountId.value === null ? {} : settings.value
  }

  /** The vouchers' account as this shop offers it, if it does. */
  const offeredAccount = computed(() =>
    customer.usableAccounts.value.find(({ id }) => isSameId(id, account.value.douyinCouponAccountId))
  )
  function followReceivedAmount() {
    const { payment } = header.orderDetail.value
    const amount = douYinReceivedAmount.value
    const id = account.value.douyinCouponAccountId
    if (!id || !(amount > 0)) {
      if (payment.some(({ systemSource }) => systemSource === SOURCE))
        header.update({ payment: unregisterBySource(payment, SOURCE) })
      return
    }
    const found = offeredAccount.value
    if (!found) return
    const line = payment.find((one) => isSameId(one.id, id))
    if (line && isSystem(line)) {
      if (line.lockedAmount !== amount) header.update({ payment: updateAmount(payment, id, amount) })
      return
    }
    header.update({ payment: register(payment, found, SOURCE, amount) })
    if (line) showText('抖音券账户金额已由券实收自动填充')
  }
  watch([account, offeredAccount, douYinReceivedAmount, () => header.orderDetail.value.payment], followReceivedAmount, {
    flush: 'sync'
  })
  /** Paid to the platform, but in no line of this sale: the customer mustn't pay it again. */
  const unbookedAmount = computed(() => {
    const { payment } = header.orderDetail.value
    const booked = payment.find(({ systemSource }) => systemSource === SOURCE)
    return Decimal.max(0, money(amounts.value.receivedAmount).minus(money(booked?.lockedAmount)))
  })

  // ---- The shop on the platform

  const poiId = shallowRef<string | null>(null)
  /** Nobody could tell whether this shop takes vouchers. A failure is told once. */
  let isShopUnknown = false
  const newestShop = latest()
  async function checkDouYinAuthorization() {
    const isNewest = newestShop()
    const storehouse = header.storehouse.value
    const reply = storehouse
      ? await getComStorePoiList(storehouse.storeId ?? 0, isShopUnknown ? SILENT : {}).catch(() => undefined)
      : undefined
    if (!isNewest()) return
    isShopUnknown = Boolean(storehouse && reply?.statusCode !== 1)
    poiId.value = (reply?.statusCode === 1 && reply.object?.[0]?.poiId) || null
  }
  // Several shops may use the same warehouse.
  watch([() => header.storehouse.value?.val, header.storeId], checkDouYinAuthorization)

  function clearDouYinCoupons(all = false) {
    if (!couponMap.value.size) return
    const kept = all
      ? []
      : records.value.flatMap((record) => {
          const certificateList = record.certificateList.filter(({ verifyId }) => verifyId)
          const count = Math.min(record.quantity, certificateList.length)
          return count ? couponRecord({ ...record, certificateList }, { quantity: count, maxQuantity: count }) : []
        })
    couponMap.value = new Map(kept.map((record) => [record.orderId, record]))
    if (!kept.length) account.value = {}
  }

  return {
    couponMap,
    /** The vouchers as requests tell them; nothing without any. */
    requested: computed(() => (records.value.length ? requestedVouchers(records.value) : undefined)),
    douYinPromotionAmount: computed(() => amounts.value.promotionAmount),
    douYinPromotionQuantity: computed(() => records.value.reduce((count, { quantity }) => count + quantity, 0)),
    douYinReceivedAmount,
    unbookedAmount,
    douYinLockedSystemAccountId,
    douYinIsAuthorized: computed(() => poiId.value !== null),
    checkDouYinAuthorization,
    loadCouponAccountConfig,
    applyCouponAccountConfig,
    /** The form opens. Where the settings couldn't be had, the customer would pay what the platform pays. */
    askAgain() {
      if (couponMap.value.size && !settings.value) void applyCouponAccountConfig()
      if (isShopUnknown) void checkDouYinAuthorization()
    },
    applyCouponAccountFromVerify: (found: CouponReceivedAmountConfig) => void (account.value = found),
    calcReceivedAmountByQuantity: (orderId: string, quantity: number) =>
      isReceived.value ? receivedWithQuantity(records.value, orderId, quantity) : 0,
    hasVerifiedCoupons: () => records.value.some(verifiedCount),
    /** What the platform has redeemed is gone with its sale: that isn't put away, which is said. */
    mustStay(owned: DouYinCouponRecord[] = records.value) {
      const isRedeemed = owned.some(verifiedCount)
      if (isRedeemed) showText('存在已核销的抖音券，无法清空，请先收银或挂单')
      return isRedeemed
    },
    /** For the next sale; without `all`, what the platform has already redeemed stays. */
    clearDouYinCoupons,

    /** A payment that they were sent with has gone through after all. */
    drop(orderIds: string[]) {
      if (orderIds.some((id) => couponMap.value.has(id)))
        couponMap.value = new Map([...couponMap.value].filter(([id]) => !orderIds.includes(id)))
    },

    /** Vouchers of a document, all of which it uses. */
    async take(orders: VoucherOrder[]) {
      const owned = orders.filter(({ certificateList }) => certificateList?.length)
      couponMap.value = new Map(
        owned.map((order) => {
          const count = order.certificateList.length
          return [order.orderId, couponRecord(order, { quantity: count, maxQuantity: count })]
        })
      )
      if (owned.length) await applyCouponAccountConfig()
    },

    /** The platform takes them. Throws what the cashier is to be told. */
    async handleVerifyCertificate() {
      if (!records.value.length) return
      const request = verifyCertificate({
        poi_id: poiId.value ?? '',
        certificate_batch_verify_list: records.value.map((record) => ({
          encrypted_codes: usedCertificates(record).map(({ encryptedCode }) => encryptedCode),
          order_id: record.orderId,
          verify_token: record.verifyToken
        }))
      })
      const reply = await answerTo(request)
      if (!reply) throw new Error('核销结果为空')
      const { data, certificate_verify_resp_list: answers } = reply.object ?? {}
      if (reply.statusCode !== 1 || data?.error_code !== 0 || !answers)
        throw new Error(data?.description || '抖音券核销失败')
      const redeemed = new Map(
        answers
          .flatMap((answer) => answer.data?.verify_results ?? [])
          .map(({ order_id, certificate_id, verify_id }) => [`${order_id}:${certificate_id}`, verify_id])
      )
      couponMap.value = new Map(
        records.value.map((record) => {
          const certificateList = record.certificateList.map((one) => {
            const verifyId = redeemed.get(`${record.orderId}:${one.certificateId}`)
            return verifyId ? { ...one, verifyId } : one
          })
          return [record.orderId, { ...record, certificateList }]
        })
      )
    },

    /** A refused sale brings what can still be used of its vouchers. */
    handleDyCouponVerificationError(orders: (CertificateInfo & Partial<DouYinCouponRecord>)[]) {
      const renewed = new Map(couponMap.value)
      for (const order of orders) {
        const before = renewed.get(order.orderId)
        const count = order.certificateList?.length
        if (!before || !count) continue
        const { quantity = before.quantity, maxQuantity = before.maxQuantity } = order
        renewed.set(
          order.orderId,
          couponRecord(order, { quantity: Math.min(quantity, count), maxQuantity: Math.min(maxQuantity, count) })
        )
      }
      couponMap.value = renewed
    }
  }
}
export type Vouchers = ReturnType<typeof useVouchers>
