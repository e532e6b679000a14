import { CODELESS_GOODS } from '@/core/base/constants'

interface Line {
  goodsSn: string
  goodName: string
  colorName?: string
  sizeName?: string
}

const { GOODS_SN, GOOD_NAME: goodName, COLOR_NAME: colorName, SIZE_NAME: sizeName } = CODELESS_GOODS

/** A document's line as it is shown: goods without a code have the same names everywhere. */
export const withCodelessNames = <T extends Line>(line: T): T =>
  line.goodsSn === GOODS_SN ? { ...line, goodName, colorName, sizeName } : line
