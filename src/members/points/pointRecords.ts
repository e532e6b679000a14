import type { PointRecordRow } from '@/api/members'
import { PROMOTION_TYPE } from '@/core/base/constants'
import { money } from '@/core/base/money'
import { dayjs, minuteText } from '@/core/base/time'

/** Why points came or went: in words for the type, and in short. */
const TYPES: Record<number, [type: string, remark: string]> = {
  0: ['初始化客户积分', '初始化客户积分'],
  1: ['销售单获取积分', '销售单开单获取'],
  2: ['销售退货单获取积分', '销售退货单开单获取'],
  3: ['客户管理中修改积分', '积分修改'],
  4: ['客户导入', '客户导入'],
  5: ['客户管理中积分清零', '积分修改'],
  6: ['橙柚集下单(抵现)', '橙柚集订单抵现'],
  7: ['橙柚集撤销单(抵现)', '橙柚集订单-撤销'],
  8: ['充值获取积分', '充值赠送'],
  9: ['充值升级赠送积分', '充值升级赠送'],
  10: ['消费升级赠送积分（销售单、销售退货单）', '消费升级赠送'],
  11: ['橙柚集转的销售草稿单删除退回', '橙柚集订单-撤销'],
  12: ['线下销售单抵现', '销售单开单抵现'],
  13: ['橙柚集转单修改记录(补差值)', '橙柚集订单修改'],
  14: ['橙柚集改价修改记录(补差值)', '橙柚集订单修改'],
  15: ['线下销售单获取记录撤销', '销售单开单获取-撤销'],
  16: ['线下销售单抵现记录撤销', '销售单开单抵现-撤销'],
  17: ['线下销售退货单获取记录撤销', '销售退货单开单获取-撤销'],
  18: ['充值单获取记录撤销', '充值赠送-撤销'],
  19: ['充值赠送积分', '充值赠送'],
  28: ['老带新升级赠送积分', '老带新升级赠送']
}

export const CATEGORIES = [
  { id: 0, name: '初始化客户积分', types: [0] },
  { id: 1, name: '积分调整', types: [3, 4, 5] },
  { id: 2, name: '升级赠送', types: [9, 10, 28] },
  { id: 3, name: '销售开单', types: [1, 2, 6, 7, 11, 12, 13, 14, 15, 16, 17] },
  { id: 4, name: '余额储值', types: [8, 18] }
]

/** The first day; the last is today. */
export const DATE_PRESETS = [
  { id: 1, name: '本月', begin: () => dayjs().startOf('month') },
  // Weeks begin on Sunday here.
  { id: 2, name: '本周', begin: () => dayjs().subtract(dayjs().day(), 'day') },
  { id: 3, name: '近30天', begin: () => dayjs().subtract(1, 'month') },
  { id: 4, name: '近7天', begin: () => dayjs().subtract(7, 'day') }
]

/** From midnight to midnight here, as the backend takes it; nothing without a range. */
export function daysFor(preset: number | '', range: Date[]) {
  const begin = DATE_PRESETS.find(({ id }) => id === preset)?.begin() ?? (range[0] && dayjs(range[0]))
  const end = preset === '' ? dayjs(range[1]) : dayjs()
  return {
    createTimeBegin: begin?.startOf('day').toISOString(),
    createTimeEnd: begin && end.endOf('day').toISOString()
  }
}

/** A record as the table shows it. */
export function shownPointRecord(row: PointRecordRow) {
  const [businessTypeName, remark] =
    row.promotionType === PROMOTION_TYPE.CLIENT_POINT_AS_AMOUNT
      ? ['积分抵现', '积分抵现']
      : (TYPES[row.businessType] ?? ['-', '-'])
  return {
    ...row,
    updateTime: minuteText(row.updateTime || row.createTime),
    businessTypeName,
    remark,
    businessSn: row.businessSn || '-',
    payAmount: money(row.payAmount).isZero() ? '-' : row.payAmount
  }
}
export type ShownPointRecord = ReturnType<typeof shownPointRecord>
