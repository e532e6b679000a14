import { areas } from './areas.ts'
import { LABEL_PRINTERS, PRINTERS, SCAN_GUNS } from './desk/devices.ts'
import { ticketColumns } from './printers/ticket.ts'
import { COMPANY } from './shop/seed.ts'
import { versionFiles } from './versions.ts'

const day = (fromToday: number) => {
  const date = new Date(Date.now() + fromToday * 86_400_000)
  return `${date.getFullYear()}-${String(date.getMonth() + 1).padStart(2, '0')}-${String(date.getDate()).padStart(2, '0')}`
}
const PICTURES = '/sandbox/pictures'

export const INDUSTRIES = ['服装鞋帽', '箱包皮具', '母婴童装', '运动户外', '内衣家居', '饰品配件', '美妆个护', '其他']

/** Settings that a new company of an industry starts with; what an industry doesn't name comes from 默认. */
const presets = {
  默认: { saleNegativeStore: '1', orderIndividualTraveler: '1', orderDefaultClient: 'anonymous', fastPayment: '1' },
  服装鞋帽: { returnGoodValidDay: '7', overReturnTipAvailable: '1' },
  母婴童装: { returnGoodValidDay: '15', warnNumberLow: '2' }
}
const settingKeys = [...new Set(Object.values(presets).flatMap((preset) => Object.keys(preset)))]

/** JSON files of the content host by name; each is made when it is asked for. */
const files: Record<string, () => unknown> = {
  // Server lines.
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c01': () => ({
    isShow: 1,
    items: [
      { lineEnName: 'common', lineName: '通用线路', configList: [] },
      { lineEnName: 'backup', lineName: '备用线路', configList: [] }
    ]
  }),
  // Android channels that test permissions; scanners, printers, label printers, models with a built-in scanner.
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c02': () => ['Umeng-Channel'],
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c03': () => SCAN_GUNS,
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c04': () => PRINTERS,
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c05': () => LABEL_PRINTERS,
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c06': () => [],
  // Pictures for labels.
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c07': () => ({
    imgList: ['tee', 'shoe', 'bag', 'hat'].map((name) => ({ imgUrl: `${PICTURES}/${name}-333333.svg` }))
  }),
  // Banners of the login page, its launch advertisement, pictures of the industries.
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c08': () => ({
    duration: 4,
    bannerList: [
      {
        activityName: '开店指南',
        imageUrl: `${PICTURES}/开店指南-0b66e4-1000x1168.svg`,
        activityUrl: '/mms/m/help/help-detail-2.html',
        isOpenLinkInApp: true
      },
      { activityName: '上月活动', imageUrl: `${PICTURES}/上月活动-999999-1000x1168.svg`, validityEndTime: day(-1) },
      { activityName: '会员日', imageUrl: `${PICTURES}/会员日-8a2f3c-1000x1168.svg`, validityBeginTime: day(-1) }
    ]
  }),
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c09': () => ({
    imgUrl: `${PICTURES}/换季上新-1763d6-1920x1080.svg`,
    beginTime: day(-7),
    endTime: day(7),
    link: { linkUrl: '/mms/m/help/help-detail-1.html' }
  }),
  '1f0c7c1e4ad54b6e9b1a3f6a7d2e5c0a': () => ({
    imgList: INDUSTRIES.map((name) => ({ name, imgUrl: `${PICTURES}/${name.slice(0, 2)}-1763d6.svg` }))
  }),
  // Companies for which a feature is switched on, as texts of ids: none.
  '2134c15231f65a61d9ec938024ca0b8b': () => ({ list: '', listDev: '' }),
  be852b1f16415d2bb028c9af9e3bd9b3: () => ({
    list: '',
    listDev: '',
    isHideSaleNegativeStore: false,
    isHideRefreshSalePromotion: false
  }),
  // Companies that read tags.
  rfidWhitelist: () => ({ devEnvList: '', prodEnvList: String(COMPANY) }),
  // What a new company's settings are made from.
  companySettings: () => [{ configGroups: [{ configs: settingKeys.map((configKey) => ({ configKey })) }] }],
  industryPresets: () =>
    Object.entries(presets).map(([industry, preset]) => ({
      industry,
      industryAttribute: '零售',
      configlist: Object.entries(preset).map(([configKey, configValue]) => ({ configKey, configValue }))
    })),
  // Columns that tickets can have, by document type.
  printConfigs_v6_16_4: () => ({ 'mobilePrintTemplate.1': ticketColumns }),
  allArea: areas,
  ...versionFiles
}

export const contentFile = (path: string) => files[/([^/]+)\.json$/.exec(path)?.[1] ?? '']?.()
