import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import * as messages from '@/core/base/messages'
import { appStore } from '@/core/store'
import { signedIn } from '../../../sandbox/backend.ts'
import { useTicketForm } from './useTicketForm'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

test('a choice of when to print that was refused is sent again with the next save', async () => {
  let refusesSetting = true
  const saved: unknown[] = []
  vi.mocked(httpRequest).mockImplementation(async ({ url, data }) => {
    if (url.includes('saveOrUpdateUserConfigNew')) {
      if (refusesSetting) return { statusCode: 0, content: '系统繁忙' }
      saved.push(JSON.parse((data as { configValue: string }).configValue))
    }
    return { statusCode: 1, object: {}, 'mobilePrintTemplate.21': [] } as never
  })
  appStore.commit('user/SET_USER_LOGIN_INFO', { userVO: { id: 1, cid: 9 } })
  appStore.commit('user/SET_USER_CONFIGS', [
    { configKey: 'retailCashierConfig', configValue: '{"showPrintPopup":"tip"}' }
  ])
  const { form, load } = useTicketForm()
  await load()
  form.record!.cashierConfig.showPrintPopup = 'auto'
  await form.save()
  await flushPromises()
  refusesSetting = false
  await form.save()
  await flushPromises()
  expect(saved).toMatchObject([{ showPrintPopup: 'auto' }])
})

test('a template and a new code whose answers got lost are saved again as what they have become', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const backend = signedIn()
  vi.mocked(httpRequest).mockImplementation(async (request) =>
    request.url.includes('printConfigs') ? { 'mobilePrintTemplate.21': [] } : (backend.ask(request) as never)
  )
  const { form, load } = useTicketForm()
  await load()
  const { template, qrcodes } = form.record!
  template.footerText = '七天内可换'
  qrcodes.codes!.push({ qrcodeText: 'https://shop.example/album', qrCodedescrip: '' })
  for (const path of ['printTemplateMobileSave', 'saveOrUpdateUserQrcodeShops'])
    backend.makeTrouble({ path, lost: 'after' })
  expect(await form.save()).toBe(false)
  form.record!.template.footerText = '十天内可换'
  expect(await form.save()).toBe(true)
  expect(form.record!.template.footerText).toBe('十天内可换')
  expect(backend.shop.ticketCodes).toHaveLength(2)

  // Another till has changed the template: nothing is saved over that.
  backend.makeTrouble({ path: 'printTemplateMobileSave', lost: 'before' })
  await form.save()
  const other = useTicketForm()
  await other.load()
  other.form.record!.template.footerText = '不退不换'
  expect(await other.form.save()).toBe(true)
  expect(await form.save()).toBe(false)
})

test('a page in place of the columns opens no form that would save tickets without any', async () => {
  const fail = vi.spyOn(messages, 'showFail').mockImplementation(() => {})
  const backend = signedIn()
  vi.mocked(httpRequest).mockImplementation(async (request) =>
    request.url.includes('printConfigs') ? ('<html>' as never) : (backend.ask(request) as never)
  )
  const { form, load } = useTicketForm()
  await load()
  expect([form.record, form.failed]).toEqual([undefined, true])
  expect(fail).toHaveBeenCalledWith('获取打印配置失败')
})
