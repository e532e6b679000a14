import { reactive } from 'vue'
import { getNextSkuBarcode, getRetailNextBarcode, type BarcodeConfig } from '@/api/goods'
import { outcomeOf } from '@/core/base/backend/answer'
import { latest } from '@/core/base/latest'
import { confirmed, showText } from '@/core/base/messages'
import { getNextEan13Code, isFactoryCodeExceeded, type MadeCode, type SequenceName } from './barcodes'

const WARNING_69 =
  '检测到您当前条码规则为69开头，若您的商品还未获取国家物品编码中心的厂商识别码证书，建议按照页面提示对现有编码格式进行调整，以免造成不必要的损失。'

const REQUESTS = { goods: getRetailNextBarcode, sku: getNextSkuBarcode }

const UNKNOWN = {
  nextBarcode: '',
  /** The first that was free when the company was last asked: whoever saves others moves it on. */
  first: '',
  config: null as BarcodeConfig | null,
  barcodeIsUse: false,
  /** Whether there would be codes, nobody knows. */
  isUnanswered: false,
  /** Why there are none. */
  tips: ''
}

/** The company's rules for bar codes, and the sequence that the next one comes from. */
export function useBarcodeSource(sequence: SequenceName) {
  const newest = latest()
  const source = reactive({ ...UNKNOWN })
  const forget = () => void Object.assign(source, UNKNOWN)

  /** False when a newer load has taken its place. */
  async function load() {
    const isNewest = newest()
    forget()
    // Of a request that failed the user has been told; the save asks again.
    const { reply } = await outcomeOf(REQUESTS[sequence]())
    if (!isNewest()) return false
    source.isUnanswered = !reply
    const { nextBarcode = '', barcodeConfig = null } = reply?.object ?? {}
    if (reply?.statusCode === 1)
      Object.assign(source, { nextBarcode, first: nextBarcode, config: barcodeConfig, barcodeIsUse: true })
    else source.tips = reply?.content ?? ''
    return true
  }

  /**
   * The next number that nobody has; why there is none is said by the caller's words. Without a word for numbers beyond
   * the manufacturer's own, these are given too.
   */
  function draw(isInUse: (code: string) => boolean, noneText: string, exceededText?: string): MadeCode | undefined {
    while (source.nextBarcode && isInUse(source.nextBarcode)) source.nextBarcode = getNextEan13Code(source.nextBarcode)
    const code = source.nextBarcode
    if (code && (exceededText === undefined || !isFactoryCodeExceeded(code, source.config))) {
      source.nextBarcode = getNextEan13Code(code)
      return { code, sequence, next: source.first }
    }
    const fault = code ? exceededText : noneText
    if (fault) showText(fault)
    return undefined
  }

  /** Before the user's own wish for a code: there must be codes, and some need a certificate. */
  async function mayGenerate(fromSequence = true) {
    if (!source.barcodeIsUse) {
      if (source.tips) showText(source.tips)
      return false
    }
    if (!fromSequence || !String(source.config?.factoryCode ?? '').startsWith('69')) return true
    const buttons = { confirmButtonText: '修改', cancelButtonText: '继续使用', backAgrees: true }
    return !(await confirmed({ title: '温馨提示', message: WARNING_69, ...buttons }))
  }

  return { source, forget, load, draw, mayGenerate }
}

export const OVERWRITE = { title: '注意', confirmButtonText: '生成新条码', cancelButtonText: '取消' }
