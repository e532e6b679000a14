import { showImagePreview } from 'vant'
import 'vant/es/image-preview/style'
import { getGoodsMedias } from '@/api/goods'
import { showFail, showMask } from '@/core/base/messages'
import { getListPictureUrl } from '@/core/base/pictures'
import type { PickedGoods } from '@/sale/skuPopup'

/** All pictures of a style, the main one first. */
export async function previewPictures({ id, isCodeLess }: PickedGoods) {
  if (isCodeLess || id === undefined) return showFail('没有上传图片')
  const close = showMask('加载中...', 10_000)
  try {
    const { goodsAlbumList = [] } = await getGoodsMedias({ goodsId: id })
    const pictures = [...goodsAlbumList].sort((one, other) => Number(Boolean(other.type)) - Number(Boolean(one.type)))
    const images = pictures.map(({ imgUrl }) => getListPictureUrl(imgUrl, true)).filter((url) => url !== null)
    if (images.length) showImagePreview({ images, closeable: true })
    else showFail('没有上传图片')
  } catch {
    showFail('获取商品图片失败')
  } finally {
    close()
  }
}
