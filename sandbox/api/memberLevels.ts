import type { ClientLevel, ClientLevelBaseConfig, PointBaseConfig, UpdownRuleInfo } from '../../src/api/members.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { addPoints, POINTS } from '../shop/ledgers.ts'
import { nextId } from '../shop/papers.ts'
import type { Shop } from '../shop/types.ts'
import { removeRecord } from '../shop/usage.ts'

const LEVEL = '/admin/clientLevel/'
const EDIT = 'marketingManagementEdit'

const find = (shop: Shop, id: unknown) => shop.memberLevels.find((level) => level.id === Number(id))

interface EarningRules extends Partial<PointBaseConfig>, Pick<ClientLevelBaseConfig, 'clientLevelPointEnable'> {
  discountType?: number
  clientLevelList?: { clientLevelId: number; pointTimes: number | string; name?: string }[]
}

export const memberLevels: Endpoints = {
  [`${LEVEL}allClientLevel.ac`]: answers('getAllClientLevel', ({ shop }: Call) =>
    ok([...shop.memberLevels].sort((one, other) => Number(one.showOrder) - Number(other.showOrder)))
  ),
  [`${LEVEL}clientLevelIsUnique.ac`]: answers('checkClientLevelUnique', ({ shop, body }: Call) =>
    ok(!shop.memberLevels.some(({ name }) => name === body.name))
  ),
  [`${LEVEL}clientLevelSaveOrUpdate.ac`]: needs(
    EDIT,
    answers('saveClientLevel', ({ shop, body }: Call<Partial<ClientLevel>>) => {
      const fields = { ...body, name: body.name ?? '', discount: Number(body.discount) }
      const known = find(shop, body.id)
      if (known) Object.assign(known, fields, { id: known.id })
      else shop.memberLevels.push({ pointTimes: 1, isDefault: 0, ...fields, id: nextId(shop) })
      return ok()
    })
  ),
  [`${LEVEL}updateAllClientLevelShowOrder.ac`]: needs(
    EDIT,
    answers('updateAllClientLevelShowOrder', ({ shop, body }: Call<ClientLevel[]>) => {
      for (const { id, showOrder } of body) Object.assign(find(shop, id) ?? {}, { showOrder })
      return ok()
    })
  ),
  [`${LEVEL}deleteClientLevel.ac`]: needs(
    EDIT,
    answers('deleteClientLevel', ({ shop, body }: Call) => {
      if (find(shop, body.id)?.isDefault) refuse('默认等级不能删除')
      removeRecord(shop, 'memberLevels', body.id)
      return ok()
    })
  ),

  [`${LEVEL}baseConfig/getBaseConfigInfo.ac`]: answers('getClientLevelBaseConfigInfo', ({ shop }: Call) =>
    ok(shop.memberLevelConfig)
  ),
  [`${LEVEL}baseConfig/saveOrUpdateBaseConfig.ac`]: needs(
    EDIT,
    answers('saveClientLevelBaseConfig', ({ shop, body }: Call<ClientLevelBaseConfig>) => {
      Object.assign(shop.memberLevelConfig, body)
      return ok()
    })
  ),
  [`${LEVEL}updownRule/getUpdownRuleInfo.ac`]: answers('getUpdownRuleInfo', ({ shop, body }: Call) =>
    ok(shop.memberLevelRules.find(({ clientLevelId }) => Number(clientLevelId) === Number(body.id)))
  ),
  [`${LEVEL}updownRule/updownRuleInfoSaveOrUpdate.ac`]: needs(
    EDIT,
    answers('saveUpdownRuleInfo', ({ shop, body }: Call<UpdownRuleInfo>) => {
      const others = shop.memberLevelRules.filter(({ clientLevelId }) => clientLevelId !== body.clientLevelId)
      shop.memberLevelRules = [...others, body]
      return ok()
    })
  ),

  '/bms/is/clientPoint/baseConfig/saveOrUpdateBaseConfig.ac': needs(
    EDIT,
    answers(
      'saveClientPointBaseConfig',
      ({ shop, body }: Call<{ baseConfigInfo?: EarningRules; pointAvailableConfigInfo?: PointBaseConfig }>) => {
        const { clientLevelList = [], clientLevelPointEnable, discountType: _, ...earning } = body.baseConfigInfo ?? {}
        Object.assign(shop.pointRule, earning, body.pointAvailableConfigInfo)
        if (clientLevelPointEnable !== undefined) Object.assign(shop.memberLevelConfig, { clientLevelPointEnable })
        for (const { clientLevelId, pointTimes } of clientLevelList)
          Object.assign(find(shop, clientLevelId) ?? {}, { pointTimes: Number(pointTimes) })
        return ok()
      }
    )
  ),
  '/admin/inner/finance/banlance/clearClientPointV2.ac': needs(
    EDIT,
    answers('clearClientPoint', ({ shop }: Call) => {
      const cause = { sn: `QL${nextId(shop)}`, time: Date.now() }
      for (const { id, points } of shop.members) addPoints(shop, cause, id, -points, POINTS.CLEARED)
      return ok()
    })
  )
}
