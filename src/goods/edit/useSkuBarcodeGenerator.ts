import { nextTick, type Ref } from 'vue'
import { confirmed, whileBusy } from '@/core/base/messages'
import { type CodedSku, giveCode, RULE, ruleOf, skuBarcodeByRule } from './barcodes'
import { OVERWRITE, useBarcodeSource } from './useBarcodeSource'

interface Owner {
  skus: Readonly<Ref<CodedSku[]>>
  /** No SKU gets the code of the goods. */
  goodsBarCode: () => string
  goodsSn: () => string
}

/** Gives SKUs bar codes by the company's rule, one by one or all together. */
export function useSkuBarcodeGenerator(
  { skus, goodsBarCode, goodsSn }: Owner,
  { source, load, draw, mayGenerate } = useBarcodeSource('sku')
) {
  const drawFree = () =>
    draw(
      (code) => code === goodsBarCode() || skus.value.some(({ skuBarCode }) => skuBarCode === code),
      '生成单品条码失败，请稍后重试或检查条码配置',
      '生成单品条码失败，请到条码管理配置新的厂商识别码！'
    )
  /** False when no code could be made. */
  function apply(sku: CodedSku) {
    // Without an article number of its own it would lose the code that it has.
    if (ruleOf(source.config) === RULE.skuSn && sku.skuBarCode && !sku.skuSn) return true
    const made = skuBarcodeByRule(sku, goodsSn(), source.config, drawFree)
    if (made) giveCode(sku, made)
    return Boolean(made)
  }
  const withoutCode = () => skus.value.filter(({ skuBarCode }) => !skuBarCode)
  async function mayStart() {
    if (source.isUnanswered) await whileBusy('请稍等...', load)
    return mayGenerate(ruleOf(source.config) === RULE.sequence)
  }

  /** Once it is known whether the company gives codes. */
  function giveMissing() {
    if (source.isUnanswered) return
    for (const sku of skus.value) delete sku.awaitsCode
    if (source.barcodeIsUse && source.config?.status === 1) withoutCode().every(apply)
  }
  /** Those that have none get one. Until it is known whether they do, they say so: their save asks again. */
  async function getBarcodeConfig() {
    for (const sku of withoutCode()) sku.awaitsCode = true
    if (!(await load())) return
    await nextTick()
    giveMissing()
  }

  async function generateBarcode(sku: CodedSku) {
    if (!(await mayStart())) return
    const message = '单品已存在条码信息，生成新条码将覆盖单品原有条码，是否确认生成新条码？'
    if (!sku.skuBarCode || (await confirmed({ ...OVERWRITE, message }))) apply(sku)
  }

  async function batchGenerateBarcode() {
    if (!(await mayStart())) return
    const missing = withoutCode()
    if (missing.length) return void missing.every(apply)
    const message = '所有单品均已存在条码信息，生成新条码将覆盖单品原有条码，是否确认生成新条码？'
    if (await confirmed({ ...OVERWRITE, message })) skus.value.every(apply)
  }

  return { getBarcodeConfig, giveMissing, generateBarcode, batchGenerateBarcode }
}
