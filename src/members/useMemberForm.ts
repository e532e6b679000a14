import { isCancel } from 'axios'
import { cloneDeep, isEmptyObject } from 'es-toolkit'
import { computed, ref, shallowRef } from 'vue'
import {
  addNewClientBaseInfo,
  checkClientPhoneUnique,
  checkClientUnique,
  editNewClientBaseInfo,
  getClientLevelBaseConfigInfo,
  type ClientLevel,
  type ClientLevelBaseConfig,
  type Member,
  type MemberSavePayload,
  type MemberTarget
} from '@/api/members'
import { SILENT } from '@/api/rows'
import { neededAnswer, tellMissing, yesTo } from '@/core/base/backend/answer'
import { accepted, isRefusal } from '@/core/base/backend/reply'
import { isStillNew, noteUnanswered } from '@/core/base/backend/sentBefore'
import { isSameId } from '@/core/base/ids'
import { readStored, writeStored } from '@/core/base/kept/storage'
import { latest } from '@/core/base/latest'
import { confirmed, mayLeaveUnsaved, showAlert, showFail, showSuccess, whileBusy } from '@/core/base/messages'
import { dayText } from '@/core/base/time'
import { appStore } from '@/core/store'
import { companySetting } from '@/core/store/companySettings'
import { includeAuthority } from '@/core/store/rights'
import { memberDiscount } from '@/core/trade/memberFigures'
import { showLevels } from './levels/showLevels'
import { loadMember } from './loadMember'
import {
  memberChanges,
  isTyped,
  memberFault,
  memberPayload,
  memberToEdit,
  repetition,
  type MemberForm
} from './memberForm'

const DRAFT = 'copyClientDetail'
const PHONE_EXISTS = 60002

/** One member being added or edited, from the opening of the form until the backend has them. */
export function useMemberForm(saved: (created?: Member) => void) {
  /** None until all that the form starts from is there. */
  const record = ref<MemberForm>()
  let before: MemberForm | undefined
  let isDraft = false
  const member = shallowRef<Partial<Member>>()
  const targetInfo = shallowRef<MemberTarget>()
  const levels = shallowRef<ClientLevel[]>([])
  /** Nothing while nobody knows how the company gives discounts. */
  const levelConfig = shallowRef<ClientLevelBaseConfig>()
  const saving = ref(false)
  const isRefused = ref(false)
  const newest = latest()

  /** A paid card stands in for the level. */
  const paidCard = computed(() => (member.value?.paidMember?.promotionName ? member.value.paidMember : undefined))
  const hasLevelDiscount = computed(() => levelConfig.value?.discountType === 1)
  const hasOneDiscount = computed(() => levelConfig.value?.discountType === 2)
  /** The level's, or the paid card's; nothing where the member has one of their own. */
  const levelDiscount = computed(() => {
    const level = levels.value.find(({ id }) => isSameId(id, record.value?.clientLevelId))
    const { paidMember } = member.value ?? {}
    const found = memberDiscount({ paidMember, clientPointDiscount: level?.discount }, hasLevelDiscount.value)
    return found.byLevel ? found.percent : undefined
  })

  const defaultLevel = () => levels.value.find(({ isDefault }) => isDefault === 1)?.id ?? ''
  function newMember(): MemberForm {
    const draft = readStored<MemberForm>(DRAFT)
    if (draft && Object.keys(draft).length) {
      writeStored(DRAFT, {})
      isDraft = true
      const { birthdayValue } = draft
      // Older versions kept a time.
      return { ...draft, birthdayValue: birthdayValue?.includes('T') ? dayText(birthdayValue) : (birthdayValue ?? '') }
    }
    const { userVO, comStoreVO } = appStore.state.user.userLoginInfo ?? {}
    return {
      gender: null,
      birthdayValue: '',
      clientLevelId: defaultLevel(),
      storeId: comStoreVO?.id ?? 0,
      userId: userVO?.id ?? '',
      ...(companySetting('clientApplyPriceStatus') && { priceTypeId: '', priceTypeName: '' })
    }
  }

  const oneDiscount = () =>
    hasOneDiscount.value && !isDraft ? { discount: Number(levelConfig.value?.discountTypeValue) || 100 } : {}
  const startOf = (toEdit?: Partial<Member>) => ({ ...(toEdit ? memberToEdit(toEdit) : newMember()), ...oneDiscount() })

  /** How the company gives discounts, and its levels, of which a new member gets the first. */
  const levelling = neededAnswer('会员等级', '新会员将没有等级和统一折扣。')
  async function askLevels(isNewest: () => boolean) {
    const config = accepted(await getClientLevelBaseConfigInfo(false)).object ?? {}
    if (config.discountType === 1) await showLevels((found) => isNewest() && (levels.value = found))
    return config
  }
  function takeLevels(config: ClientLevelBaseConfig) {
    levelConfig.value = config
    // Levels may come after the form has opened without them.
    const form = record.value
    if (form && !form.id) Object.assign(form, { clientLevelId: form.clientLevelId || defaultLevel() }, oneDiscount())
  }

  async function open(toEdit?: Partial<Member>, target?: MemberTarget) {
    const isNewest = newest()
    record.value = undefined
    isRefused.value = isDraft = false
    levelConfig.value = undefined
    member.value = toEdit
    targetInfo.value = target
    await Promise.all([
      levelling.ask(() => askLevels(isNewest), takeLevels),
      companySetting('clientApplyPriceStatus') &&
        !appStore.state.priceType.allPriceTypeList.length &&
        appStore.dispatch('priceType/setPriceTypeList').catch((failure) => tellMissing('适用价格', failure))
    ])
    if (!isNewest()) return
    const start = startOf(toEdit)
    before = cloneDeep(start)
    record.value = start
  }

  /** True when nothing would be lost. */
  const isUnchanged = () => !record.value || isDraft || isEmptyObject(memberChanges(record.value, before!))

  /** Whether the form may go. */
  async function mayLeave() {
    if (isUnchanged()) return true
    const keepDraft = () => void writeStored(DRAFT, record.value)
    const mayGo = await (member.value ? mayLeaveUnsaved('修改会员') : mayLeaveUnsaved('新增会员', keepDraft))
    if (mayGo) before = cloneDeep(record.value)
    return mayGo
  }

  /** Nobody else has the name or the phone number, or the cashier says that it's right so. */
  async function isAlone(form: MemberForm, opened?: MemberForm) {
    const { clientName = '', cellphone } = form
    const clientId = form.id ?? ''
    let phoneTaken = false
    if (cellphone && !cellphone.includes('*') && isTyped('cellphone', form, opened)) {
      const reply = await yesTo(checkClientPhoneUnique({ cellphone, clientId }), '', () => {})
      if (!reply) return void showFail('手机号校验失败，请重试')
      phoneTaken = reply.object === true
    }
    let nameTaken = false
    if (isTyped('clientName', form, opened)) {
      const reply = await yesTo(checkClientUnique({ newName: clientName, clientId }), '', () => {})
      if (!reply) return void showFail('客户名称校验失败，请重试')
      nameTaken = reply.isValid === false
    }
    // Whoever was refused may have allowed it since, where the refusal says.
    if (nameTaken && !companySetting('clientRepeatableName'))
      await appStore.dispatch('user/GetCompanyConfigJson', SILENT).catch(() => {})
    const found = repetition(form, { nameTaken, phoneTaken, mayRepeatNames: companySetting('clientRepeatableName') })
    if (!found) return true
    if ('question' in found) return confirmed({ title: '提示', message: found.question, confirmButtonText: '确定' })
    if (!found.needsSettings) showFail(found.refusal)
    else if (companySetting('requireClientCellphone')) showFail('已存在重复名称客户，请先修改。')
    else showAlert(found.refusal, undefined, '提示', '我知道了')
    return false
  }

  /** Only who may give price types changes them. */
  function settlePriceType(form: MemberForm, now: MemberForm) {
    if (!companySetting('clientApplyPriceStatus')) return {}
    if (!includeAuthority('editClientApplyPrice'))
      return { priceTypeId: now.priceTypeId ?? '', priceTypeName: now.priceTypeName ?? '' }
    const { priceTypeId, priceTypeName } = form
    const type = appStore.state.priceType.allPriceTypeList.find(({ id }) => isSameId(id, priceTypeId))
    return priceTypeId
      ? { priceTypeId, priceTypeName: type?.name ?? priceTypeName ?? '' }
      : { priceTypeId: '', priceTypeName: '' }
  }

  function send(payload: MemberSavePayload, form: MemberForm) {
    if (form.id) return editNewClientBaseInfo(payload)
    return addNewClientBaseInfo(payload).catch((failure: unknown) => {
      if (!isCancel(failure) && !isRefusal(failure)) noteUnanswered(form, form.clientName!, '会员')
      throw failure
    })
  }

  async function save(form: MemberForm) {
    const opened = form.id ? before : undefined
    const fault = memberFault(form, companySetting('requireClientCellphone'), opened)
    isRefused.value = Boolean(fault)
    if (fault) return void showFail(fault)
    if (!(await isStillNew(form, (name) => `会员${name}`, '会员'))) return undefined
    if (!form.id && !(await levelling.mayGoOn())) return undefined
    if (!(await isAlone(form, opened)) || record.value !== form) return undefined
    // Whoever bought something meanwhile keeps the points and the level that it brought.
    const now = form.id ? await loadMember(form.id) : undefined
    if ((form.id && !now) || record.value !== form) return undefined
    const stored = now ? startOf(now) : before!
    const changed = now ? { ...stored, ...memberChanges(form, before!) } : form
    // Who has a level keeps it where nobody knows whether levels count.
    const hasLevel = levelConfig.value ? hasLevelDiscount.value : Boolean(form.id)
    const payload = memberPayload(
      { ...changed, ...settlePriceType(changed, stored) },
      { hasLevel, targetInfo: targetInfo.value }
    )
    const reply = await send(payload, form)
    const { statusCode, content, object } = reply
    if (statusCode === 1) {
      showSuccess(form.id ? '编辑成功' : '新增成功')
      saved((object as { clientEditResponseDTO?: Member } | undefined)?.clientEditResponseDTO)
    } else if (statusCode === PHONE_EXISTS) {
      showFail(
        `已存在手机号为${form.cellphone}的客户，已限制创建相同手机号的客户，可在手机岚禾进销存APP行业配置中进行设置`
      )
    } else showFail(content || '保存失败')
    return reply
  }

  async function saveClientInfo() {
    const form = record.value
    if (!form || saving.value) return undefined
    saving.value = true
    return whileBusy('保存中...', () => save(form)).finally(() => (saving.value = false))
  }

  return {
    record,
    /** 保存 has refused the form because of this empty field, or would next. */
    isMissing: (name: 'clientName' | 'cellphone') => {
      const form = record.value
      return isRefused.value && !form?.[name] && isTyped(name, form!, form?.id ? before : undefined)
    },
    levels,
    saving,
    paidCard,
    hasLevelDiscount,
    hasOneDiscount,
    levelDiscount,
    open,
    /** What is still being loaded or checked for it has no effect any more. */
    close: () => {
      newest()
      record.value = undefined
    },
    isUnchanged,
    mayLeave,
    saveClientInfo
  }
}
