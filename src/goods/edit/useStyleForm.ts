import { isCancel } from 'axios'
import { cloneDeep, isEqual, omit, pickBy, sumBy } from 'es-toolkit'
import { computed, onScopeDispose, ref } from 'vue'
import {
  generateOneGoodsSn,
  getGoodsCompanyConfig,
  getGoodsInfoByGoodsSn,
  insertGoodsSku,
  updateGoodsSku,
  type BarcodeInfo,
  type GoodsVO
} from '@/api/goods'
import type { ConfigEntry } from '@/api/replies'
import { tellFailure, yesTo } from '@/core/base/backend/answer'
import { afterTaps } from '@/core/base/input/afterTaps'
import { inTime, LIMITS } from '@/core/base/limits'
import { on } from '@/core/base/events'
import { latest } from '@/core/base/latest'
import { isMasked, mayLeaveUnsaved, showAlert, showFail, showSuccess, showText, whileBusy } from '@/core/base/messages'
import { isGiven, moneyText } from '@/core/base/money'
import { beforePageGoes, whileOutOfSight } from '@/core/base/kept/pageEnd'
import { isRefusal, isReply } from '@/core/base/backend/reply'
import { isStillNew, noteUnanswered } from '@/core/base/backend/sentBefore'
import { getListPictureUrl } from '@/core/base/pictures'
import { appStore } from '@/core/store'
import { settingIn } from '@/core/store/companyConfigKeys'
import { companySetting } from '@/core/store/companySettings'
import { useArrivals } from '@/widgets/arrivals'
import { uploadImageFromUrl } from '@/widgets/images/uploadImageFromUrl'
import { type CodedSku, type MadeCode, madeOf } from './barcodes'
import { draftsUnder } from './styleDrafts'
import type { GoodsEditProps } from './goodsForm'
import { savePayload } from './savePayload'
import { HINTS, styleFault } from './styleFault'
import { storehousesInUse } from './storehouses'
import {
  enabledColors,
  enabledSizes,
  newStyle,
  placeOf,
  savedStyle,
  skusOf,
  stockIn,
  type StylePicture,
  type StyleRecord
} from './styleRecord'
import { changesOf, putOnto, type StyleChanges } from './unsavedChanges'
import { useStyleCodes } from './useStyleCodes'

const unsavedChanges = draftsUnder<StyleChanges>('changedGoods')

/** What the two forms for goods differ in. */
const FORMS = {
  /** The whole form, in the goods' own screens. */
  edit: {
    draftOf: draftsUnder('addGoodsDraft'),
    keepsPictures: true,
    hasDetails: true,
    numberFault: '自动生成货号失败',
    settings: async () => appStore.state.user.companyConfigList
  },
  /** What a sale needs, at the register. */
  quick: {
    draftOf: draftsUnder('saleAddGoodsDraft'),
    keepsPictures: false,
    hasDetails: false,
    /** Numbers are typed there often enough. */
    numberFault: '',
    settings: async (): Promise<ConfigEntry[] | null | undefined> =>
      (await getGoodsCompanyConfig()).object?.companyConfigList
  }
}

/** One style: opened, changed, compared with what it was, put aside, saved. */
export function useStyleForm(
  name: keyof typeof FORMS,
  saved: (goods: GoodsVO | undefined, style: StyleRecord) => void
) {
  const form = FORMS[name]
  const style = ref(newStyle())
  let goodsId: GoodsVO['id']
  let opened = newStyle()
  let drafts = form.draftOf()
  let unsaved = unsavedChanges()
  /** What is known of each SKU since the opening, also of those that were taken off. */
  const seen = new Map<string, CodedSku>()
  const newest = latest()
  const arrivals = useArrivals()
  /** Until the article number is there that new goods begin with. */
  let numbering = Promise.resolve()

  const isOnItsWay = ({ id }: StylePicture) => !isGiven(id)
  /** What nobody has asked for is no reason to ask before leaving. */
  const asked = (code?: string, made?: MadeCode) => {
    const own = madeOf(code, made)
    return own?.isUnasked ? { code: '' } : { code: code || '', made: own }
  }
  function comparable({ madeNumber, ...one }: StyleRecord): StyleRecord {
    const { goodsSn, barCode, factoryPrice, retailPriceArea } = one.goodsVO
    const own = asked(barCode, one.made)
    return {
      ...one,
      made: own.made,
      goodsVO: {
        ...one.goodsVO,
        goodsSn: goodsSn === madeNumber ? '' : goodsSn || '',
        barCode: own.code,
        factoryPrice: moneyText(factoryPrice),
        retailPriceArea: moneyText(retailPriceArea)
      },
      goodsSkuList: one.goodsSkuList.map((sku) => {
        const { code, made } = asked(sku.skuBarCode, sku.made)
        return { ...omit(sku, ['awaitsCode']), skuBarCode: code, made }
      }),
      // Those of saved goods are theirs as soon as they are tapped.
      imgList: goodsId ? one.imgList.filter(isOnItsWay) : one.imgList
    }
  }
  const isUnchanged = () => isEqual(comparable(cloneDeep(style.value)), comparable(opened))

  /** Fields that can't be empty are marked from then on. */
  const isRefused = ref(false)

  const codes = useStyleCodes(style, () => !goodsId)

  /** After every change of colours or sizes. */
  function rebuild() {
    for (const sku of style.value.goodsSkuList) seen.set(placeOf(sku), sku)
    style.value.goodsSkuList = skusOf(style.value, seen)
    codes.fill(true)
  }

  function giveNumber(goodsSn: string) {
    style.value.goodsVO.goodsSn = goodsSn
    style.value.madeNumber = goodsSn
  }
  async function fillNumber(isNewest: () => boolean) {
    const before = style.value.goodsVO.goodsSn
    const settings = await form.settings().catch(() => undefined)
    if (!isNewest() || settingIn(settings, 'goodsSngennerator').enable !== 1) return
    const reply = await generateOneGoodsSn().catch(() => undefined)
    if (!isNewest()) return
    const next = reply?.statusCode === 1 && reply.object?.nextGoodsSn
    if (next) {
      // What was typed meanwhile stays.
      if (style.value.goodsVO.goodsSn === before) giveNumber(next)
    } else if (form.numberFault) showText(reply?.content || form.numberFault)
  }

  /** Saved goods, or new ones, which begin with the draft that was put aside and the code that was scanned. */
  async function open(given?: GoodsEditProps, scannedCode?: string) {
    const isNewest = newest()
    isRefused.value = false
    goodsId = given && (given.selectObj?.goodsId ?? given.form?.goodsVO.id)
    drafts = form.draftOf()
    unsaved = unsavedChanges(goodsId)
    seen.clear()
    codes.forget()
    style.value = given ? savedStyle(given) : newStyle()
    const { goodsVO } = style.value
    const limits = form.hasDetails
      ? { warnNumberTop: companySetting('warnNumberTop'), warnNumberLow: companySetting('warnNumberLow') }
      : {}
    if (!given) Object.assign(goodsVO, limits)
    if (scannedCode) goodsVO.barCode = scannedCode
    rebuild()
    opened = cloneDeep(style.value)

    if (given) {
      const changes = unsaved.take()
      if (changes) {
        putOnto(style.value, changes)
        rebuild()
        if (!isUnchanged()) showText('已恢复上次未保存的修改')
      }
    } else {
      const draft = drafts.take()
      if (draft) {
        Object.assign(style.value, omit(draft, ['isCutOff']))
        // The company's may have changed since.
        if (!draft.isCutOff) Object.assign(style.value.goodsVO, pickBy(limits, isGiven))
        if (scannedCode) style.value.goodsVO.barCode = scannedCode
        rebuild()
      }
      if (!draft?.isCutOff || !style.value.goodsVO.goodsSn) numbering = fillNumber(isNewest)
    }
    const coding = codes.load()
    arrivals.add(coding)
    await coding
  }

  function putAside(isCutOff?: boolean) {
    const now = cloneDeep(style.value)
    drafts.keep({ ...(form.keepsPictures ? now : omit(now, ['imgList'])), isCutOff })
    opened = now
  }
  /** Puts it aside for the next new goods. */
  const keepDraft = () => putAside()

  /** Whether the form may go. Whoever has signed out has nothing to save any more. */
  async function mayLeave(change = '修改') {
    if (goodsId && style.value.imgList.some(isOnItsWay)) await whileBusy('请稍等...', arrivals.haveCome)
    if (isUnchanged() || !appStore.state.user.userLoginInfo) return true
    const mayGo = await (goodsId ? mayLeaveUnsaved(`${change}商品`) : mayLeaveUnsaved('新增商品', keepDraft))
    if (mayGo) opened = cloneDeep(style.value)
    return mayGo
  }

  /** Who is signed out while they write, here or in another window, finds it at their next login. */
  function keepUnsaved() {
    if (isUnchanged()) return
    if (goodsId === undefined) putAside(true)
    else unsaved.keep(changesOf(comparable(opened), comparable(cloneDeep(style.value))))
  }
  beforePageGoes(keepUnsaved)
  onScopeDispose(on('signedOut', keepUnsaved), true)
  whileOutOfSight(() => {
    // What is being saved right now would come back as new goods.
    if (isMasked() || isUnchanged()) return undefined
    const before = opened
    keepUnsaved()
    return () => {
      opened = before
      ;(goodsId === undefined ? drafts : unsaved).take()
    }
  })

  const toFixedNumber = (field: 'factoryPrice' | 'retailPriceArea') =>
    void (style.value.goodsVO[field] = moneyText(style.value.goodsVO[field]))

  /** Takes over what is known about a bar code, with its picture. */
  async function copyGoodsInfo({ goodName = '', barcode = '', price, img }: BarcodeInfo) {
    const target = style.value
    Object.assign(target.goodsVO, { name: goodName, barCode: barcode.trim(), retailPriceArea: moneyText(price) })
    target.imgList = []
    if (!img) return
    const copied = await whileBusy('正在导入商品...', () => inTime(uploadImageFromUrl(img), LIMITS.pictureCopy)).catch(
      (error: unknown) => console.warn(error)
    )
    if (target !== style.value) return
    if (!copied?.object) return showFail('商品信息已导入，图片导入失败，请手动添加')
    const { id, url, mediaId } = copied.object
    target.imgList = [{ imgId: id, id: mediaId, imgUrl: url, zipUrl: getListPictureUrl(url), type: 1 }]
    showSuccess('商品信息导入成功')
  }

  /** An article number that nobody has typed gives way to the next. */
  async function isNumberFree(): Promise<boolean> {
    const { goodsVO, madeNumber } = style.value
    const { goodsSn } = goodsVO
    const reply = await yesTo(getGoodsInfoByGoodsSn({ goodsSn }), '货号检查失败，请重试')
    if (!reply?.object) return Boolean(reply)
    const next = goodsSn === madeNumber && (await generateOneGoodsSn().catch(() => undefined))?.object?.nextGoodsSn
    if (!next || next === goodsSn) {
      showFail(`此货号已被商品${reply.object.name}使用`)
      return false
    }
    giveNumber(next)
    showText(`货号${goodsSn}已被商品${reply.object.name}使用，已改为${next}`, 4000)
    return isNumberFree()
  }

  function unanswered(failure?: unknown) {
    if (isCancel(failure)) return
    if (goodsId) return tellFailure(failure)
    if (isRefusal(failure)) return showFail('新增失败')
    noteUnanswered(style.value, style.value.goodsVO.goodsSn, '商品')
    // The number may be taken by these very goods: with the next one they would be there twice.
    delete style.value.madeNumber
  }

  const save = afterTaps(async (arrived: Promise<boolean>) => {
    const { hasDetails } = form
    await numbering
    const fault = styleFault(style.value, appStore.getters.retailPriceText, hasDetails && style.value.hasLimits)
    isRefused.value = Boolean(fault)
    if (fault) return HINTS.includes(fault) ? showText(fault) : showFail(fault)
    if (!(await isStillNew(style.value, (number) => `货号${number}的商品`, '商品'))) return
    if (!(await arrived)) return showAlert('有图片没有上传成功，商品尚未保存。再次保存则不含这些图片。')
    if (!goodsId && !(await isNumberFree())) return
    if (!(await codes.areFree())) return
    const options = { hasDetails, goodsId, storehouseIds: storehousesInUse().map(({ id }) => id) }
    const payload = savePayload(style.value, options)
    let failure: unknown
    const sending = goodsId ? updateGoodsSku(payload) : insertGoodsSku(payload)
    const reply = await sending.catch((error: unknown) => void (failure = error))
    if (!isReply(reply)) return unanswered(failure)
    const { statusCode, content, object } = reply
    // 11: saved, with something to tell.
    if (statusCode !== 1 && !(goodsId && statusCode === 11)) return showFail(`保存失败${content ?? ''}`)
    if (statusCode === 11 && content) showText(content)
    else showSuccess('保存成功')
    opened = cloneDeep(style.value)
    saved(object, opened)
  })

  return {
    style,
    isRefused,
    open,
    rebuild,
    isUnchanged,
    keepDraft,
    mayLeave,
    generateBarcode: codes.generateBarcode,
    toFixedNumber,
    copyGoodsInfo,
    submit: () => save(arrivals.haveCome()),
    skusWithCode: computed(() => style.value.goodsSkuList.filter(({ skuBarCode }) => skuBarCode).length),
    storehouseInitTotal: computed(() => {
      const [colors, sizes] = [enabledColors(style.value), enabledSizes(style.value)]
      return sumBy(storehousesInUse(), ({ id }) => stockIn(style.value.submitGoodsStoredMap, id, colors, sizes))
    })
  }
}
export type StyleForm = ReturnType<typeof useStyleForm>
