import type { ChosenStyle } from '@/sale/skuPopup'
import { previewGoodsPictures } from '@/widgets/images/previewPictures'

export const previewPictures = ({ id, isCodeLess }: ChosenStyle) => previewGoodsPictures(isCodeLess ? undefined : id)
