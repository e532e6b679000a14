/*
 * Registers a new company in three steps that must come in order: ask for an SMS, show its code,
 * send the form. Between the steps the phone is kept per list of companies, and registering adds
 * to that same list and signs in the new company's first user.
 */
import type { CompanyInfo } from '../../src/api/company.ts'
import type { SignUpForm, SmsRequest } from '../../src/api/session.ts'
import { ok, type OpenCall, type OpenEndpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { newCompany } from '../shop/newCompany.ts'
import { COMPANY } from '../shop/seed.ts'
import type { Shop } from '../shop/types.ts'
import { industry } from './account.ts'

/** Comes with every SMS. */
export const SMS_CODE = '246810'

/** The phone that each browser profile registers with, once it has shown the code. */
const phones = new WeakMap<Shop[], { cellphone: string; proven: boolean }>()

/** A new company opens its account. */
export const signUp: OpenEndpoints = {
  '/getSmsByM.ac': answers('getSmsByM', ({ companies, body }: OpenCall<SmsRequest>) => {
    const { cellphone, token } = body
    if (companies.some(({ users }) => users.some((user) => user.cellphone === cellphone))) refuse('手机号已注册', 3)
    if (!token) refuse('请先完成滑动验证', 5)
    // Asking again starts over, so a phone that replaces a proven one has to be proven too.
    phones.set(companies, { cellphone, proven: false })
    return ok()
  }),
  '/validateSmsCode.ac.ac': answers('validateSmsCode', ({ companies, body }: OpenCall) => {
    const phone = phones.get(companies) ?? refuse('请先获取验证码')
    if (body.smsCode !== SMS_CODE) refuse('验证码错误', 2)
    phone.proven = true
    return ok()
  }),
  '/crmf/is/merchantCertificate/getCommonIndustry.ac': answers('getCommonIndustry', () => ok({ industry })),
  '/register.ac': answers('submitRegister', ({ companies, body, signIn }: OpenCall<SignUpForm>) => {
    const phone = phones.get(companies)
    if (!phone?.proven) return refuse('请先验证手机号')
    // One proof opens one company; another needs a new SMS.
    phones.delete(companies)
    const { industryId, industryAttributeId, customizeIndustry } = body
    const trade = {
      industryId: Number(industryId),
      industryAttributeId: Number(industryAttributeId),
      customizeIndustry
    }
    // The id counts on from the companies present, so with one there it is COMPANY + 1. The proven
    // phone follows the spread and thus overrides one in the form.
    const company = newCompany({ ...body, id: COMPANY + companies.length, cellphone: phone.cellphone, trade })
    companies.push(company)
    signIn(company.users[0]!)
    return ok({ cellphone: phone.cellphone, companyVO: company.company as CompanyInfo })
  })
}
