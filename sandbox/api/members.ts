import { omit, sumBy } from 'es-toolkit'
import QRCode from 'qrcode'
import type { MemberListRow } from '../../src/api/members.ts'
import { areas } from '../areas.ts'
import { needs, ok, optionList, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { refuse } from '../refusal.ts'
import { openCoupons } from '../shop/coupons.ts'
import { findMember, POINTS } from '../shop/ledgers.ts'
import { nameIn } from '../shop/papers.ts'
import type { Member, Shop } from '../shop/types.ts'

const CLIENT = '/admin/inner/client/'

const rulesOf = (shop: Shop) => ({
  // Levels give their discounts while they are on; points can be taken for money.
  clientPointRule: { discountState: Number(shop.memberLevelConfig.discountType) === 1 ? 1 : 0, offsetState: 1 },
  clientItemPointAsAmount: shop.pointWorth
})

/** When each member has bought last. */
function lastPurchases({ documents }: Shop) {
  const times = new Map<number, number>()
  for (const document of documents) {
    if (document.kind !== 'sale' || document.state !== 2 || !document.memberId) continue
    times.set(document.memberId, Math.max(document.time, times.get(document.memberId) ?? 0))
  }
  return times
}

/** What a member's sale and the member list both tell. The shop owes what the member holds: balances are negative. */
function memberRow(shop: Shop, member: Member, bought = lastPurchases(shop)) {
  const { discountType, discountTypeValue } = shop.memberLevelConfig
  const level = shop.memberLevels.find(({ id }) => id === member.clientLevelId)
  return {
    id: member.id,
    clientName: member.clientName,
    cellphone: member.cellphone ?? undefined,
    memberGrade: level?.name,
    paidMember: member.paidMember,
    clientPointDiscount: Number(discountType) === 1 ? Number(level?.discount ?? 100) : 100,
    discount: Number(discountType) === 2 ? Number(discountTypeValue) : member.discount,
    priceTypeName: nameIn(shop.priceTypes, member.priceTypeId),
    clientItemName: nameIn(shop.memberCategories, member.clientItem),
    banlance: -(member.principal + member.gift) / 100,
    createTime: member.createTime,
    lastBusinessTime: bought.get(member.id) ?? null
  }
}

/** Points that are spent, or come back, were earned before. */
const NOT_EARNED: number[] = [POINTS.SPENT, POINTS.GIVEN_BACK, POINTS.CLEARED]

export function memberRecord(shop: Shop, member: Member) {
  const { points, principal, gift } = member
  return {
    ...omit(member, ['points', 'principal', 'gift', 'balancePassword', 'justJoined', 'registerSource', 'target']),
    ...memberRow(shop, member),
    name: member.clientName,
    score: points,
    currentTotalIncomeScore: sumBy(
      shop.pointRecords.filter(({ memberId, type }) => memberId === member.id && !NOT_EARNED.includes(type)),
      (record) => record.points
    ),
    balance: -(principal + gift) / 100,
    capitalBalance: -principal / 100,
    giftBalance: -gift / 100,
    couponCount: openCoupons(shop, member.id).length,
    storeName: shop.stores.find(({ id }) => id === member.storeId)?.storeName ?? '公共门店',
    salerName: shop.users.find(({ id }) => id === member.userId)?.realName
  }
}

/** Members by a part of their address. */
function livesIn(word = '') {
  if (!word) return () => true
  const places = new Map(areas().map(({ id, areaName }) => [Number(id), areaName]))
  return ({ provinceId, cityId, countyId, address = '' }: Member) =>
    [...[provinceId, cityId, countyId].map((id) => places.get(Number(id)) ?? ''), address].join('').includes(word)
}

/** The members that a list asks for: by phone, card or name, where they live, and by what they belong to. */
function findMembers({ shop, query }: Call) {
  const text = (query.likeSearchKey || query.searchValue || '').trim()
  const isThere = livesIn(query.area)
  const belongs = (['clientLevelId', 'clientItem', 'userId', 'storeId', 'priceTypeId'] as const).filter(
    (key) => query[key]
  )
  return shop.members.filter(
    (member) =>
      [member.clientName, member.cellphone, member.serialCardNumber].some((word) => word?.includes(text)) &&
      isThere(member) &&
      belongs.every((key) => Number(member[key]) === Number(query[key]))
  )
}

function memberList(call: Call) {
  const bought = lastPurchases(call.shop)
  const list = findMembers(call).map((member): MemberListRow => ({
    ...memberRow(call.shop, member, bought),
    clientId: member.id,
    clientScore: member.points,
    registerSource: member.registerSource
  }))
  const { page, total, records, rows: shown } = rows(list, call)
  return { currentPage: page, totalPage: total, totalCount: records, optionList: shown }
}

export const members: Endpoints = {
  [`${CLIENT}clientSelectJSON.ac`]: answers('getClientSelect', (call: Call) =>
    optionList(
      call.shop.members.map(({ id, clientName, cellphone }) => ({
        val: id,
        text: clientName ?? '',
        cellphone: cellphone ?? undefined
      })),
      call
    )
  ),
  [`${CLIENT}retail/clientListJSON.ac`]: needs(
    'clientView',
    answers('getClientList', (call: Call) =>
      ok({
        ...memberList(call),
        enableClientLevelDiscount: call.shop.memberLevelConfig.discountType === 1,
        currentDate: Date.now()
      })
    )
  ),
  [`${CLIENT}retail/queryRetailClientTotalBalance.ac`]: needs(
    'clientView',
    answers('queryRetailClientTotalBalance', (call: Call) => {
      const found = findMembers(call)
      return ok({
        totalClientCount: found.length,
        totalBalance: -sumBy(found, ({ principal, gift }) => principal + gift) / 100,
        totalScore: sumBy(found, ({ points }) => points)
      })
    })
  ),
  [`${CLIENT}clientGet.ac`]: answers('getClient', ({ shop, query }: Call) => {
    const member = findMember(shop, Number(query.id)) ?? refuse('会员不存在')
    return { ...ok(), objClient: memberRecord(shop, member), paidMember: member.paidMember ?? null, ...rulesOf(shop) }
  }),
  [`${CLIENT}retail/getRetailClientInfo.ac`]: answers('getRetailClientInfo', ({ shop, body }: Call) =>
    ok(memberRecord(shop, findMember(shop, Number(body.clientId)) ?? refuse('会员不存在')))
  ),
  '/admin/consumerpoint/rate/queryCustomerPointRate.ac': answers('queryCustomerPointRate', ({ shop }: Call) =>
    ok({ clientPointRule: rulesOf(shop).clientPointRule })
  ),
  // Who has just joined by the code stays on the strip until served.
  [`${CLIENT}queryRecentCreateUserByMemberCode.ac`]: answers('queryRecentCreateUserByMemberCode', ({ shop }: Call) =>
    ok(
      shop.members
        .filter(({ justJoined }) => justJoined)
        .map(({ id, clientName, headImg }) => ({ clientId: id, clientName, headImg, cid: shop.company.id }))
    )
  ),
  [`${CLIENT}clearRecentScanMembershipCodeClient.ac`]: answers(
    'clearRecentScanMembershipCodeClient',
    ({ shop, query }: Call) => {
      delete findMember(shop, Number(query.clientId))?.justJoined
      return ok()
    }
  ),

  [`${CLIENT}item/getAllClientItems.ac`]: answers('getAllClientItems', ({ shop, query }: Call) =>
    shop.memberCategories.filter(({ priceStatus }) => !query.priceEnable || priceStatus)
  ),

  [`${CLIENT}isOpenRecentScanMembershipCode.ac`]: answers('isOpenRecentScanMembershipCode', ({ shop }: Call) =>
    ok(shop.settings.newRegisterMemberTipsShow === '1')
  ),
  // The mini program that takes deposits is not released; the common code is asked for.
  '/push/wxa/deposit/is/getCompanyReleaseLastVersion.ac': answers('getCompanyReleaseLastVersion', () =>
    refuse('尚未发布')
  ),
  '/memberCard/common/createWxaQrcodeBase64.ac': answers('createWxaQrcodeBase64', async ({ shop, query }: Call) =>
    ok({
      base64: await QRCode.toDataURL(`https://member.example/${shop.company.id}?saler=${query.salerId}`, { margin: 1 }),
      memberCardVO: { status: 1 }
    })
  )
}
