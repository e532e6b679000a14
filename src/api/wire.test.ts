import axios from 'axios'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest, type RequestDescription } from '@/core/base/backend/request'
import { ServerConfig } from '@/core/base/serverConfig'
import { updateUser } from './account'
import { getAllColorList, getAllStyleList, updateColor } from './attributes'
import { getCdnJson, postServerPath } from './content'
import { getBarcodeInfo, getGoodsListForPrintBarcode, getGoodsStoredRecordListNew, queryPriceTypeList } from './goods'
import { createWxaQrcodeBase64 } from './members'
import { getExistPrinterByMacAndSn } from './printing'
import { getClient, getGoodsScanSelectForOrder, queryTrade } from './register'
import { getUserConfig, loginOut, saveUserConfigValue, validateSmsCode } from './session'

/* What the unusual rows look like on the wire. Ordinary ones say it themselves. */

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

beforeEach(() => {
  vi.useFakeTimers({ now: 1700000000000 })
  Object.assign(ServerConfig, { webServer: 'web:', cloudServer: 'cloud:', tmsServer: 'tms:', cdnServer: 'cdn:' })
})

const FORM = { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' }
const PLAIN_FORM = { 'Content-Type': 'application/x-www-form-urlencoded' }

test.each<[request: () => unknown, wire: string, rest?: Partial<RequestDescription>]>([
  [() => loginOut(), 'get web:/admin/loginOutJSON.ac', { mayLackSession: true }],
  [
    () => validateSmsCode({ smsCode: '1 2', cellphone: '138' }),
    'post web:/validateSmsCode.ac.ac',
    { data: 'smsCode=1%202&cellphone=138', headers: PLAIN_FORM }
  ],
  [
    () => getUserConfig('businessConfig'),
    'post web:/admin/pubuser/getUserConfig.ac',
    { data: { configKey: 'businessConfig', device: 2 } }
  ],
  [
    () => saveUserConfigValue('printBarCodeSelectValue', '1'),
    'post web:/admin/pubuser/saveOrUpdateUserConfigNew.ac',
    { data: { configKey: 'printBarCodeSelectValue', configValue: '"1"', device: 2 } }
  ],
  [() => getCdnJson('/a.json'), 'get cdn:/a.json?random=1700000000000', { withCredentials: false }],
  [() => postServerPath('/up.ac?m=1', { a: 1 }, 'cloudServer'), 'post cloud:/up.ac?m=1', { data: { a: 1 } }],
  [() => postServerPath('/up.ac'), 'post web:/up.ac'],

  [() => getAllColorList(), 'post web:/admin/inner/goods/color/allColorListJSON.ac', { cache: true }],
  [() => getAllColorList({}, false), 'post web:/admin/inner/goods/color/allColorListJSON.ac', { cache: false }],
  [() => getAllStyleList(false), 'post web:/admin/inner/goods/style/allStyleListJSON.ac', { data: {}, cache: false }],
  [() => updateColor({ name: '红' }), 'post web:/admin/inner/goods/color/colorUpdate.ac', { data: { name: '红' } }],

  [() => getBarcodeInfo('6&a=#1'), 'get web:/admin/inner/goods/getBarcodeInfo.ac?barcode=6%26a%3D%231'],
  [
    () => getGoodsListForPrintBarcode({ page: 1, lstGoodsSn: ['A1', 'B&2'] }),
    'post web:/admin/inner/goods/getGoodsListForPrintBarcode.ac?page=1&lstGoodsSn=A1&lstGoodsSn=B%262'
  ],
  [
    () => getGoodsStoredRecordListNew({ page: 3, goodsSn: 'A1' }),
    'post web:/admin/inner/storehouse/record/goodsStoredRecordListJSONNew.ac?page=3',
    { data: { page: 3, goodsSn: 'A1' } }
  ],
  [() => queryPriceTypeList(), 'post web:/admin/inner/goods/priceType/queryPriceTypeList.ac', { data: {} }],

  [
    () => createWxaQrcodeBase64({ salerId: 5 }, '9/..', false, { sourceParam: 'scanMembershipCode' }),
    'post tms:/memberCard/9%2F../common/createWxaQrcodeBase64.ac?salerId=5',
    { data: { sourceParam: 'scanMembershipCode' } }
  ],
  [() => getClient({ id: 7 }), 'post web:/admin/inner/client/clientGet.ac?supportExchangeCoupon=1&id=7'],
  [
    () => getGoodsScanSelectForOrder({ searchKey: 'A1', pointRuleId: null }, { visibleStoreIdList: [3] }),
    'post web:/admin/inner/goods/goodsScanSelectForOrder.ac?searchKey=A1',
    { data: 'visibleStoreIdList%5B0%5D=3', headers: FORM }
  ],
  [
    () => queryTrade({ tradeSn: 'T1' }),
    'post web:/admin/inner/sale/queryTrade.ac?tradeSn=T1',
    { data: '', headers: FORM }
  ],
  [
    () => getExistPrinterByMacAndSn('AA:01', 'S 1', ''),
    'post cloud:/ths/is/printer/getExistPrinterByMacAndSn.ac?macAddress=AA:01&sn=S+1'
  ],
  [
    () => updateUser({ user: '{}', storeUserJson: '{}', roles: [1, 2] }),
    'post web:/admin/pubuser/userUpdate.ac',
    { data: 'user=%7B%7D&storeUserJson=%7B%7D&roles%5B%5D=1&roles%5B%5D=2', headers: FORM }
  ]
])('%s', (request, wire, rest = {}) => {
  request()
  const { url, method, params, ...others } = vi.mocked(httpRequest).mock.lastCall![0]
  expect(`${method} ${axios.getUri({ url, params })}`).toBe(wire)
  expect(others).toEqual(rest)
})
