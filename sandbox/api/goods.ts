import type { PriceTypeQuery } from '../../src/api/goods.ts'
import { ok, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'

const GOODS = '/admin/inner/goods/'

export const goods: Endpoints = {
  [`${GOODS}priceType/queryPriceTypeList.ac`]: answers('queryPriceTypeList', ({ shop, body }: Call<PriceTypeQuery>) =>
    ok(
      shop.priceTypes.filter(
        ({ type, status }) =>
          (!body.typeList || body.typeList.includes(type!)) && (!body.status || status === body.status)
      )
    )
  )
}
