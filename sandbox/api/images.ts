import { ok, rows, type Call, type Endpoints } from '../http.ts'
import { answers } from '../promised.ts'
import { newPolicy, uploadsOf } from '../pictureStore.ts'
import type { Shop } from '../shop/types.ts'

/** All pictures that the company has: what it uploaded, then those of its goods. */
export function library(shop: Shop) {
  const ofGoods = shop.goods
    .flatMap(({ pictures }) => pictures)
    .map(({ id, imgId = id, imgUrl }) => ({ sourceId: imgId, titleImgUrl: imgUrl, url: imgUrl }))
  return [...new Map([...uploadsOf(shop), ...ofGoods].map((row) => [row.url, row])).values()]
}

const allowUpload = ({ shop, query }: Call) => ok(newPolicy(shop, query.fileName))

export const images: Endpoints = {
  '/admin/file/img/getUploadUrl.ac': answers('postServerPath', allowUpload),
  '/ths/is/oss/getImageUploadUrl.ac': answers('postServerPath', allowUpload),
  '/file/media/selectMediaList.ac': answers('getMediaList', (call: Call) => rows(library(call.shop), call))
}
