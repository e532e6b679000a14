import { showImagePreview } from 'vant'
import 'vant/es/image-preview/style'
import { getGoodsMedias } from '@/api/goods'
import { accepted } from '@/core/base/backend/reply'
import type { Id } from '@/core/base/ids'
import { showFail, showMask } from '@/core/base/messages'
import { DialogBackStack } from '@/core/base/pages/dialogStack'
import { getListPictureUrl, pictureAddress } from '@/core/base/pictures'

/** Pictures to leaf through, from this one on. */
export function showPictures(images: string[], startPosition = 0, onChange?: (position: number) => void) {
  const preview = showImagePreview({
    images,
    startPosition,
    onChange,
    closeable: true,
    onClose: () => DialogBackStack.closeDialog(place)
  })
  const place = DialogBackStack.addDialogHandler(() => preview?.close())
}

/** All pictures of a style: the main one first, or in the album's order, opened at the main one. */
export async function previewGoodsPictures(goodsId: Id | undefined, order: 'mainFirst' | 'album' = 'mainFirst') {
  if (goodsId === undefined) return showFail('没有上传图片')
  const close = showMask('加载中...', 10_000)
  try {
    const { goodsAlbumList } = accepted(await getGoodsMedias({ goodsId }))
    const album = (goodsAlbumList ?? []).filter(({ imgUrl }) => pictureAddress(imgUrl))
    const pictures =
      order === 'album' ? album : [...album.filter(({ type }) => type), ...album.filter(({ type }) => !type)]
    const images = pictures.map(({ imgUrl }) => getListPictureUrl(imgUrl, true)!)
    if (images.length) showPictures(images, Math.max(pictures.map(({ type }) => type).lastIndexOf(1), 0))
    else showFail('没有上传图片')
  } catch {
    showFail(order === 'album' ? '没有上传图片' : '获取商品图片失败')
  } finally {
    close()
  }
}
