import { isEqual, omit, pickBy } from 'es-toolkit'
import type { Member, MemberSavePayload, MemberTarget } from '@/api/members'
import { isGiven } from '@/core/base/money'
import { isPhoneNumber } from '@/core/base/text'
import { dayjs, dayText } from '@/core/base/time'
import { readBirthday } from './birthday'

/** A member as the form edits them: what it doesn't show goes back as it came. */
export type MemberForm = Omit<Partial<Member>, 'birthday' | 'discount' | 'clientScore'> & {
  /** "2024-03-05", or ""; or what somebody has typed there, and nobody can read. */
  birthdayValue: string
  /** The member's own, in percent. */
  discount?: number | string
  clientScore?: number | string
  /** See isStillNew. */
  sentAs?: string
}

/** Fields turn a number into its text, and nothing into an empty one: that isn't a change. */
const asTyped = (value: unknown) => (typeof value === 'object' && value ? value : String(value ?? ''))
export const memberChanges = (form: MemberForm, before: MemberForm): Partial<MemberForm> =>
  pickBy(form, (value, name) => !isEqual(asTyped(value), asTyped(before[name])))

export const memberToEdit = (member: Partial<Member>): MemberForm => ({
  ...omit(member, ['birthday']),
  gender: member.gender || null,
  birthdayValue: dayText(member.birthday),
  clientScore: member.score ?? 0
})

/** Phone numbers of others may come with stars; such a number can only stay as it is. */
const hasStars = (cellphone: unknown) => String(cellphone ?? '').includes('*')

function memberNameFault({ clientName }: MemberForm) {
  if (!clientName) return '姓名不能为空'
  return clientName.length > 30 ? '姓名不能超过30个字符' : undefined
}
function phoneFault({ cellphone }: MemberForm, needsPhone: boolean) {
  if (!cellphone) return needsPhone ? '客户手机号不允许为空' : undefined
  if (hasStars(cellphone)) return '手机号错误'
  return isPhoneNumber(cellphone) ? undefined : '手机号码格式不正确'
}

/** What somebody has typed: all of a new member; of a saved one what differs from the form as it opened. */
export const isTyped = (name: keyof MemberForm, form: MemberForm, before?: MemberForm) =>
  !before || name in memberChanges(form, before)

const birthdayFault = ({ birthdayValue }: MemberForm) =>
  birthdayValue && !readBirthday(birthdayValue) ? '生日请填写年月日，如1990-03-05，且在最近100年内' : undefined

/** What a member was saved with is no reason to refuse what is changed now. */
export function memberFault(form: MemberForm, needsPhone: boolean, before?: MemberForm) {
  const fault =
    (isTyped('clientName', form, before) && memberNameFault(form)) ||
    (isTyped('cellphone', form, before) && phoneFault(form, needsPhone)) ||
    (isTyped('birthdayValue', form, before) && birthdayFault(form))
  if (fault) return fault
  return before && isTyped('clientScore', form, before) && !isGiven(form.clientScore) ? '当前积分不能为空' : undefined
}

/** What becomes of a name or phone number that somebody else has: why not, a question, or nothing to say. */
export function repetition(
  { clientName, cellphone }: MemberForm,
  { nameTaken, phoneTaken, mayRepeatNames }: { nameTaken: boolean; phoneTaken: boolean; mayRepeatNames: boolean }
): { refusal: string; needsSettings?: true } | { question: string } | undefined {
  const known = `已存在客户名称为"${clientName}"的客户，`
  if (nameTaken && !mayRepeatNames)
    return {
      refusal: `${known}当前限制创建相同名称的客户，请在电脑端/手机APP-系统设置中进行设置。`,
      needsSettings: true
    }
  if (phoneTaken) return { refusal: '存在重复手机号客户，请先修改。' }
  if (!nameTaken) return undefined
  return cellphone ? { question: `${known}是否保存？` } : { refusal: `${known}请填写手机号以便区分` }
}

const number = (value?: number | string) => (isGiven(value) ? Number(value) : undefined)

const TILL_ONLY = ['birthdayValue', 'sentAs'] as const

export function memberPayload(
  form: MemberForm,
  { hasLevel, targetInfo }: { hasLevel: boolean; targetInfo?: MemberTarget }
): MemberSavePayload {
  const { id, clientName = '', cellphone, clientItem, gender } = form
  const birthday = form.birthdayValue && dayjs(form.birthdayValue).toDate().toISOString()
  const discount = number(form.discount)
  const clientVO: Partial<Member> = {
    ...omit(form, hasLevel ? TILL_ONLY : [...TILL_ONLY, 'clientLevelId']),
    ...((id || birthday) && { birthday }),
    // Nobody gets everything for nothing.
    discount: discount === 0 ? 100 : discount,
    clientScore: number(form.clientScore)
  }
  const smCall = clientName + (gender ? (gender === 1 ? '先生' : '女士') : '')
  if (id) {
    const changed = { clientName: clientName || null, smCall, birthday, clientItem: clientItem || '' }
    return { clientVO, targetInfoDTO: { ...targetInfo, ...changed, cellphone: cellphone || null } }
  }
  return {
    clientVO,
    targetInfoDTO: {
      birthday: birthday || null,
      cellphone: cellphone || null,
      clientItem: clientItem || null,
      clientName,
      sys: 'is',
      clientId: null,
      smCall
    },
    clientTagRelationVOList: []
  }
}
