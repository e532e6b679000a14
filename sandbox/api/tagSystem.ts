import { ok, type Call, type Endpoints } from '../http.ts'
import { refuse } from '../refusal.ts'
import type { Shop } from '../shop/types.ts'

interface TagReport {
  thirdNum: string
  unicodes: object[]
}
const reported = new WeakMap<Shop, TagReport[]>()
/** What the tag system has been told, oldest first. */
export const tagReports = (shop: Shop) => reported.get(shop) ?? []

const take = ({ shop, body }: Call<TagReport>) => {
  if (tagReports(shop).some(({ thirdNum }) => thirdNum === body.thirdNum)) refuse('单号重复')
  reported.set(shop, [...tagReports(shop), body])
  return ok()
}

/** The RFID tag system, behind the backend. */
const PROXY = '/ths/retail/qz/'
export const tagSystem: Endpoints = {
  [`${PROXY}b2cOrderSave.ac`]: take,
  [`${PROXY}drpCredirSave.ac`]: take,
  [`${PROXY}reportCodes.ac`]: () => ok({ isCode: 'QH01' })
}
