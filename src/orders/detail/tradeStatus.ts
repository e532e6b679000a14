const salePayTradeStatusMap: Record<string, { text: string; color: string }> = {
  refund_success: { text: '退款成功', color: 'var(--success)' },
  refund_pending: { text: '退款中', color: 'var(--warning)' },
  refund_error: { text: '退款失败', color: 'var(--danger)' }
}

/** How money on its way back to a phone stands. */
export const tradeStatus = (status = '') => salePayTradeStatusMap[status] ?? { text: '', color: 'var(--success)' }
