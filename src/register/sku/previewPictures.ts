import type { PickedGoods } from '@/sale/skuPopup'
import { previewGoodsPictures } from '@/widgets/images/previewPictures'

export const previewPictures = ({ id, isCodeLess }: PickedGoods) => previewGoodsPictures(isCodeLess ? undefined : id)
