/** Every access right that the app asks for, by area. */
const RIGHTS = {
  register: `approvalConfirmWholesaleOrders wholesaleOrdersSaveDraft wholesaleOrderEdit wholesaleOrderWipeZero modifySaler
    modifyBusinessUser orderChangePrice orderChangeTruePrice saleCustomPrice saleModifySalerPerformanceRatio
    retailPaymentModSwitch`,
  documents: `wholesaleOrderView wholesaleOrderPrint wholesaleOrderDestroy wholesaleRejectOrderView
    wholesaleRejectOrderPrint wholesaleRejectOrderDestroy approvalConfirmRejectOrders rejectRelatedOriginalOrders
    exchangeRelatedOriginalOrders tradeUnRelatedOriginalOrders rejectOrderChangePrice rejectOrderChangeTruePrice
    rejectSaleModifySalerPerformanceRatio`,
  members: `clientView clientAdd clientEdit clientLevel clientItemEdit clientItemPriceView customerPoint
    editClientApplyPrice editClientPassword resetClientPassword clientFinanceManView clientFinanceManEdit
    clientFinanceManReceipt clientFinanceManDelete marketingManagementEdit couponManualSend`,
  goods: `goodsManView goodsManEdit goodsManPrint goodsManPurchasePrice goodsManRetailPrice goodsManCustomPrice
    goodsStoredView categoryEdit colorEdit sizeEdit blandEdit materialEdit styleEdit seasonEdit unitEdit multiPriceReport
    storePriceView storePriceStrategyView`,
  stock: `storeOrderView storeOrderConfirm storeTransferOrderView storeTransferOrderConfirm purchaseOrderView
    purchaseOrderPrint purchaseOrderPurchasePrice approvalConfirmPurchase purchaseRejectOrderView purchaseRejectOrderPrint
    approvalConfirmRejectPurchase`,
  reports: `saleReportView saleReportExport saleReportGross saleReportGrossRate achievementView
    allowableDocumentQueryDayAll allowableDocumentQueryDayLastOneHundredEightyDay allowableDocumentQueryDayLastNinetyDay
    allowableDocumentQueryDayLastSixtyDay allowableDocumentQueryDayLastThirtyDay allowableDocumentQueryDayLastSevenDay
    allowableDocumentQueryDayLastTwoDay allowableDocumentQueryDayToday`,
  settings: `systemConfigEdit companyConfigView userConfigEdit userManView myInfoView myInfoEdit printTemplateEdit
    storehouseManView storehouseManEdit supplierView supplierAdd supplierEdit supplierDelete`,
  // What these two need besides their own areas.
  cashier: `goodsManView goodsManRetailPrice goodsManPrint goodsStoredView saleReportView
    allowableDocumentQueryDayLastThirtyDay userConfigEdit myInfoView companyConfigView`,
  stockKeeper: 'goodsStoredView storehouseManView supplierView myInfoView'
}

type Area = keyof typeof RIGHTS
export const rights = (...areas: Area[]) => areas.flatMap((area) => RIGHTS[area].split(/\s+/))
export const allRights = [...new Set(rights(...(Object.keys(RIGHTS) as Area[])))]
