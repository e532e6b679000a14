import { omit } from 'es-toolkit'
import type { MemberCategory, Member as MemberRecord, MemberSavePayload, MemberTarget } from '../../src/api/members.ts'
import { needs, ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { addPoints, findMember, POINTS } from '../shop/ledgers.ts'
import { joinShop } from '../shop/members.ts'
import { nextId } from '../shop/papers.ts'
import { removeRecord } from '../shop/usage.ts'
import { memberRecord } from './members.ts'

const CLIENT = '/admin/inner/client/'

/** All that a form sends is kept: what follows from the books is told from them. Cleared choices come as empty texts. */
function fieldsOf({ id: _id, clientScore: _points, ...sent }: Partial<MemberRecord>) {
  const fields: Record<string, unknown> = sent
  for (const key of ['clientItem', 'clientLevelId', 'userId', 'priceTypeId', 'storeId'])
    if (fields[key] === '') fields[key] = key === 'storeId' ? 0 : null
  return fields
}

const save = ({ shop, body }: Call<MemberSavePayload>) => {
  const { clientVO, targetInfoDTO } = body
  const { id, clientName = '', cellphone, clientScore } = clientVO
  const saved = id ? (findMember(shop, Number(id)) ?? refuse('会员不存在')) : undefined
  const isNewPhone = cellphone && cellphone !== saved?.cellphone
  if (isNewPhone && shop.members.some((one) => one.cellphone === cellphone)) refuse('手机号已存在', 60002)
  const member = saved ?? findMember(shop, joinShop(shop, { clientName }))!
  Object.assign(member, fieldsOf(clientVO), { target: omit(targetInfoDTO, ['clientId']) })
  const change = Number(clientScore ?? member.points) - member.points
  addPoints(shop, { sn: `JF${nextId(shop)}`, time: Date.now() }, member.id, change, POINTS.EDITED)
  return member
}

export const memberEditing: Endpoints = {
  [`${CLIENT}clientIsUnique.ac`]: answers('checkClientUnique', ({ shop, query }: Call) => ({
    isValid: !shop.members.some(
      ({ id, clientName }) => clientName === query.newName && id !== Number(query.clientId || NaN)
    )
  })),
  [`${CLIENT}clientPhoneIsUnique.ac`]: answers('checkClientPhoneUnique', ({ shop, query }: Call) =>
    ok(shop.members.some(({ id, cellphone }) => cellphone === query.cellphone && id !== Number(query.clientId || NaN)))
  ),
  [`${CLIENT}newClientBaseInfoAdd.ac`]: needs(
    'clientAdd',
    answers('addNewClientBaseInfo', (call: Call<MemberSavePayload>) =>
      ok({ clientEditResponseDTO: memberRecord(call.shop, save(call)) })
    )
  ),
  [`${CLIENT}newClientBaseInfoEdit.ac`]: needs(
    'clientEdit',
    answers('editNewClientBaseInfo', (call: Call<MemberSavePayload>) => {
      save(call)
      return ok()
    })
  ),
  '/push/mss/target/is/targetInfoGet.ac': answers('getTargetInfo', ({ shop, query }: Call) => {
    const member = findMember(shop, Number(query.clientId)) ?? refuse('会员不存在')
    const { id: clientId, clientName, cellphone = null } = member
    return ok<MemberTarget>({ ...member.target, clientId, clientName, cellphone })
  }),

  [`${CLIENT}item/itemNameIsUnique.ac`]: answers('checkClientItemNameUnique', ({ shop, query }: Call) => ({
    isValid: !shop.memberCategories.some(({ name }) => name === query.newName)
  })),
  [`${CLIENT}item/clientItemSaveOrUpdate.ac`]: needs(
    'clientItemEdit',
    answers('saveClientItem', ({ shop, body }: Call<Partial<MemberCategory>>) => {
      const known = shop.memberCategories.find(({ id }) => id === Number(body.id ?? NaN))
      if (known) Object.assign(known, body, { id: known.id })
      else shop.memberCategories.push({ ...body, name: body.name ?? '', id: nextId(shop) })
      return { ...ok(), content: '保存成功' }
    })
  ),
  [`${CLIENT}item/clientItemDelete.ac`]: needs(
    'clientItemEdit',
    answers('deleteClientItem', ({ shop, body }: Call) => ok(removeRecord(shop, 'memberCategories', body.id)))
  )
}
