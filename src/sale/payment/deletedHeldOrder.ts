import type { Settled } from '../bundles/settled'

const TEXTS = {
  save: { effect: '直接提交会以新的单据提交', button: '直接提交' },
  scan: { effect: '重新扫码会以新的单据收款，请重新扫顾客付款码', button: '重新扫码' }
}

/** The document that this sale goes on with was deleted on another terminal. */
export function useDeletedHeldOrder({ identity, header, life }: Settled) {
  /** "anew": the till is empty. "again": the same goods go into a new document. Nothing when the cashier just goes back. */
  return async function handleDeletedHeldOrder(mode: 'save' | 'scan'): Promise<'anew' | 'again' | undefined> {
    header.setDocument()
    const { effect, button } = TEXTS[mode]
    let isPressed = false
    const startAnew = await identity.confirmed({
      message: `找不到单据信息，这张单已经被其他端删除了！选择清空重开会清空购物车，选择${effect}。建议清空重开，避免商品被重复出售！`,
      confirmButtonText: '清空重开',
      cancelButtonText: button,
      closeOnClickOverlay: false,
      beforeClose: () => (isPressed = true)
    })
    if (!startAnew) return isPressed ? 'again' : undefined
    await life.resetSaleData()
    return 'anew'
  }
}
