import { confirmed } from '@/core/base/messages'

/** Whether goods that are chosen already cost what they would now. The question goes with the last of them. */
export const wantsNewPrices = async (title: string, hasGoods: () => boolean) =>
  hasGoods() && confirmed({ title, message: '是否刷新已选商品的价格、折扣等信息？', holds: hasGoods })
