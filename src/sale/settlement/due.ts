import type { ShallowRef } from 'vue'
import type { PromotionCalcGoods } from '@/api/register'
import type { Begun } from '../bundles/begun'
import type { Amounts } from './amounts'
import type { Coupons } from './coupons'
import type { WipeZero } from './wipeZero'

/** With what is due, and how it comes about. */
export interface Due extends Begun {
  coupons: Coupons
  amounts: Amounts
  wipeZero: WipeZero
  /** What promotions take off each piece, as the backend has last worked it out for this cart. */
  goodsForMulPromotion: ShallowRef<PromotionCalcGoods[]>
}
