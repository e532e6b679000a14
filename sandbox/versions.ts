/* Version files: what tablets have installed is the newest, the main channel and the desktop shell have a newer one. */

const updateContent = ['收银台打开更快', '扫码付款成功后播报金额', '修复了一些问题']
const newer = { needCompulsoryUpadte: false, updateContent, compulsoryUpadteContent: updateContent }

export const versionFiles = {
  androidVersion: () => [{ ...newer, verCode: 17002 }],
  androidVersion_main: () => [{ ...newer, verCode: 17100 }],
  version: () => newer
}
