import { uniq } from 'es-toolkit'
import { computed, watch, type Ref } from 'vue'
import { confirmed, whileBusy } from '@/core/base/messages'
import { giveCode, type MadeCode, madeOf, RULE, ruleOf, type SequenceName, skuBarcodeByRule } from './barcodes'
import type { StyleRecord } from './styleRecord'
import { OVERWRITE, useBarcodeSource } from './useBarcodeSource'
import { useSkuBarcodeGenerator } from './useSkuBarcodeGenerator'

const NO_MORE = '生成条码失败，请稍后重试或检查条码配置'
const EXCEEDED = {
  goods: '生成条码失败，请到条码管理配置新的厂商识别码！',
  sku: '自动生成单品条码失败，请到条码管理配置新的厂商识别码！'
}

const giveGoods = (style: StyleRecord, made: MadeCode) => {
  style.goodsVO.barCode = made.code
  style.made = made
}

/** All codes of the style that nobody has typed, the goods' own first. */
const madeCodes = (style: StyleRecord) =>
  [
    {
      kind: 'goods' as const,
      made: madeOf(style.goodsVO.barCode, style.made),
      give: (made: MadeCode) => giveGoods(style, made)
    },
    ...style.goodsSkuList.map((sku) => ({
      kind: 'sku' as const,
      made: madeOf(sku.skuBarCode, sku.made),
      give: (made: MadeCode) => giveCode(sku, made)
    }))
  ].flatMap(({ made, ...place }) => (made ? { ...place, made } : []))

/**
 * The bar codes that a style gets without being typed. Nobody keeps them free for it: until it is saved, any other goods
 * may get the same.
 */
export function useStyleCodes(style: Ref<StyleRecord>, isNew: () => boolean) {
  const sources = { goods: useBarcodeSource('goods'), sku: useBarcodeSource('sku') }
  const rules = sources.goods.source
  const owner = {
    skus: computed(() => style.value.goodsSkuList),
    goodsBarCode: () => style.value.goodsVO.barCode ?? '',
    goodsSn: () => style.value.goodsVO.goodsSn
  }
  const generator = useSkuBarcodeGenerator(owner, sources.sku)

  const isInUse = (code: string) =>
    code === style.value.goodsVO.barCode || style.value.goodsSkuList.some(({ skuBarCode }) => skuBarCode === code)

  /** The company's rules may give codes without being asked; other colours or sizes are other goods. */
  function fill(isRebuilt = false) {
    if (!rules.barcodeIsUse) return
    const { goodsVO, goodsSkuList, made: own } = style.value
    const isGoodsCode = Number(rules.config?.barcodeItem) === 1 && rules.config?.status === 1
    if (isNew() && isGoodsCode && (!goodsVO.barCode || (isRebuilt && madeOf(goodsVO.barCode, own)?.isUnasked))) {
      const made = sources.goods.draw(isInUse, '')
      if (made) giveGoods(style.value, { ...made, isUnasked: true })
    }
    if (Number(rules.config?.barcodeItem) !== 2) return
    for (const sku of goodsSkuList.filter(({ skuBarCode }) => !skuBarCode)) {
      const draw = () => sources.goods.draw(isInUse, '', EXCEEDED.sku)
      const made = skuBarcodeByRule(sku, goodsVO.goodsSn, rules.config, draw)
      if (made) giveCode(sku, { ...made, isUnasked: true })
    }
  }

  // A code that is made of the article number follows it, at once: it is saved with it.
  watch(
    () => style.value.goodsVO.goodsSn,
    (goodsSn) => {
      if (!isNew() || ruleOf(rules.config) !== RULE.codes) return
      for (const sku of style.value.goodsSkuList) {
        const made = madeOf(sku.skuBarCode, sku.made)
        if (made && !made.sequence)
          giveCode(sku, { ...made, ...skuBarcodeByRule(sku, goodsSn, rules.config, () => undefined) })
      }
      fill()
    },
    { flush: 'sync' }
  )

  const drawnCodes = () => madeCodes(style.value).filter(({ made }) => made.sequence)
  const sequencesInUse = () => uniq(drawnCodes().map(({ made }) => made.sequence!))

  /** Where others have taken numbers since, all are drawn anew. False when one is missing afterwards. */
  function renewTaken() {
    const drawn = drawnCodes().filter(({ made }) => sources[made.sequence!].source.first)
    if (drawn.every(({ made }) => made.next === sources[made.sequence!].source.first)) return true
    for (const { source } of Object.values(sources)) source.nextBarcode = source.first
    for (const { give } of drawn) give({ code: '' })
    const renewed = drawn.map(({ kind, made, give }) => {
      const exceeded = kind === 'goods' && made.isUnasked ? undefined : EXCEEDED[kind]
      const fresh = sources[made.sequence!].draw(isInUse, NO_MORE, exceeded)
      if (fresh) give({ ...fresh, isUnasked: made.isUnasked })
      return fresh
    })
    return renewed.every(Boolean)
  }

  const awaitsCode = () => style.value.goodsSkuList.some((sku) => sku.awaitsCode && !sku.skuBarCode)
  /** Codes that the company might have given, had it answered. */
  function missingCodes() {
    const skus = style.value.goodsSkuList.filter(({ skuBarCode }) => !skuBarCode).length
    const ofGoods = rules.isUnanswered && isNew() && !style.value.goodsVO.barCode
    const ofSkus = skus > 0 && (rules.isUnanswered || awaitsCode())
    return [ofGoods && '商品条码', ofSkus && `${skus}个单品的条码`].filter(Boolean).join('和')
  }

  async function load() {
    const others = sequencesInUse().filter((name) => name !== 'goods')
    const [isNewest] = await Promise.all([sources.goods.load(), ...others.map((name) => sources[name].load())])
    if (!isNewest) return
    renewTaken()
    fill()
  }

  return {
    fill,
    /** Until the rules of this opening are there. */
    forget: sources.goods.forget,
    load,
    /** Before they are saved. False when the user has to see to them first. */
    async areFree() {
      const names: SequenceName[] = sequencesInUse()
      // Codes that couldn't be given when they were wanted may be there now.
      const isMissing = !rules.barcodeIsUse
      const isAwaited = awaitsCode()
      const wanted = uniq([...names, ...(isMissing ? ['goods' as const] : []), ...(isAwaited ? ['sku' as const] : [])])
      await Promise.all(wanted.map((name) => sources[name].load()))
      if (!renewTaken()) return false
      if (isMissing) fill()
      if (isAwaited) generator.giveMissing()
      const missing = missingCodes()
      const doubts = [
        names.every((name) => sources[name].source.first) ? '' : '暂时无法确认自动生成的条码是否已被其他商品使用',
        missing && `${missing}获取失败，保存的商品将没有这些条码`
      ].filter(Boolean)
      if (!doubts.length) return true
      return confirmed({ title: '提示', message: `${doubts.join('；')}，是否继续保存？`, confirmButtonText: '继续' })
    },

    async generateBarcode() {
      const { barCode } = style.value.goodsVO
      if (rules.isUnanswered) await whileBusy('请稍等...', load)
      // The rules may have given one as they came.
      if (style.value.goodsVO.barCode !== barCode || !(await sources.goods.mayGenerate())) return
      const message = '商品已存在条码信息，生成新条码将覆盖商品原有条码，是否确认生成新条码？'
      if (style.value.goodsVO.barCode && !(await confirmed({ ...OVERWRITE, message }))) return
      const made = sources.goods.draw(isInUse, '', EXCEEDED.goods)
      if (made) giveGoods(style.value, made)
    }
  }
}
