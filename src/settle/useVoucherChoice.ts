import { computed, shallowRef, watch } from 'vue'
import { cancelCertificate, type CertificateInfo, getCertificateInfo } from '@/api/register'
import { answerTo } from '@/core/base/backend/answer'
import { showFail, showSuccess, showText, whileBusy } from '@/core/base/messages'
import { money } from '@/core/base/money'
import { couponRecord, type DouYinCouponRecord, mostVouchers, verifiedCount } from '@/core/trade/vouchers'
import type { Sale } from '@/sale/sale'

/** What customers' apps share leads through here, with or without the words before the address. */
const SHORT_LINKS = 'v.douyin.com'
const isAddress = (text: string) => /^(https?|ftp):\/\/[^\s/$.?#].[^\s]*$/i.test(text)

/** The vouchers for this sale as the popup has them; the sale takes them over when it closes. */
export function useVoucherChoice({ vouchers, settlement, header, identity }: Sale, isShown: () => boolean) {
  const couponMap = shallowRef<ReadonlyMap<string, DouYinCouponRecord>>(new Map())
  /** The sale that they are chosen for. */
  let own = identity.saleId.value
  function begin() {
    couponMap.value = vouchers.couponMap.value
    own = identity.saleId.value
  }
  watch(isShown, (isOpen) => isOpen && begin(), { immediate: true })

  /** Of all that the sale still has to bring. */
  const finalTotalAmount = () => settlement.amounts.finalTotalAmount.value

  const put = (record: DouYinCouponRecord) =>
    void (couponMap.value = new Map([...couponMap.value, [record.orderId, record]]))
  function handleQuantityChange(record: DouYinCouponRecord, wanted: number) {
    const quantity = Math.min(wanted, record.maxQuantity || 1)
    if (quantity >= 1) return put({ ...record, quantity })
    couponMap.value = new Map([...couponMap.value].filter(([orderId]) => orderId !== record.orderId))
  }

  function add(found: CertificateInfo) {
    vouchers.applyCouponAccountFromVerify(found)
    const [first] = found.certificateList ?? []
    if (!first) return showText('无可用优惠券')
    const before = couponMap.value.get(found.orderId)
    if (before) {
      const known = new Set(before.certificateList.map(({ certificateId }) => certificateId))
      const more = found.certificateList.filter(({ certificateId }) => !known.has(certificateId))
      const order = { ...before, certificateList: [...before.certificateList, ...more] }
      return put({ ...order, maxQuantity: mostVouchers(order, first.promotionAmount, finalTotalAmount()) })
    }
    if (money(first.promotionAmount).gt(money(finalTotalAmount())))
      return showText('抖音券优惠金额大于本单金额，不可使用')
    put(
      couponRecord(found, { quantity: 1, maxQuantity: mostVouchers(found, first.promotionAmount, finalTotalAmount()) })
    )
  }

  /** The sale uses them from now on, unless it has ended meanwhile. */
  const adopt = () => void (own === identity.saleId.value && settlement.updateDouYinCoupon([...couponMap.value]))

  /** The platform gives it back to the customer. */
  async function revoke(record: DouYinCouponRecord) {
    const redeemed = record.certificateList.find(({ verifyId }) => verifyId)!
    const { certificateId: certificate_id, verifyId: verify_id = '' } = redeemed
    const reply = await whileBusy('正在撤销优惠券', () => answerTo(cancelCertificate({ certificate_id, verify_id })))
    if (reply?.statusCode !== 1) return showFail('撤销失败')
    const certificateList = record.certificateList.filter((one) => one !== redeemed)
    handleQuantityChange({ ...record, certificateList }, record.quantity - 1)
    // A voucher can't be revoked twice: whatever becomes of the popup, the sale is without it.
    adopt()
    showSuccess('撤销成功')
  }

  return {
    selectedCouponList: computed(() =>
      [...couponMap.value.values()].map((record) => ({ record, verifyNum: verifiedCount(record) }))
    ),
    /** True when the platform knows it. */
    async searchDouYinCoupon(typed: string) {
      const text = typed.trim()
      if (!text) return void showText('请输入优惠券码！')
      const code = isAddress(text) || text.includes(SHORT_LINKS) ? { codeUrl: text } : { code: text }
      const comStoreId = header.storeId.value
      const reply = await whileBusy('正在获取优惠券信息...', () =>
        answerTo(getCertificateInfo({ comStoreId, ...code }))
      )
      if (!reply) return
      if (reply.statusCode !== 1 || !reply.object) return void showText(reply.content || '券码查询失败')
      add(reply.object)
      return true
    },
    isAddress,

    handleCouponPlus(record: DouYinCouponRecord) {
      const quantity = record.quantity + 1
      if (money(vouchers.calcReceivedAmountByQuantity(record.orderId, quantity)).gt(money(finalTotalAmount())))
        return showText('券实收金额不能大于本单应收金额')
      handleQuantityChange(record, quantity)
    },
    async handleCouponMinus(record: DouYinCouponRecord) {
      if (record.quantity > verifiedCount(record)) return handleQuantityChange(record, record.quantity - 1)
      const message = '是否要撤销已核销的抖音券？'
      const texts = { confirmButtonText: '撤销', cancelButtonText: '关闭' }
      if (await identity.confirmed({ title: '提示', message, ...texts })) await revoke(record)
    },
    adopt
  }
}
