import type { Id } from '@/core/base/ids'

/** The style that a row of any list about goods belongs to. */
export const goodsIdOf = ({ goodsId, goodId, id }: { goodsId?: Id; goodId?: Id; id?: Id }) => goodsId ?? goodId ?? id
