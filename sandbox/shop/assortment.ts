import type { Goods } from './types.ts'

const DAY = 86_400_000
const PICTURES = '/sandbox/pictures'

/** Records that need no more than a name. */
export const named = (names: string, first = 1) =>
  names.split(' ').map((name, index) => ({ id: first + index, name, isShow: 1, showOrder: (index + 1) * 10 }))

export const idOf = (list: { id: number; name: string }[], name?: string) => list.find((row) => row.name === name)?.id

const COLORS: Record<string, string> = {
  白色: 'ffffff',
  黑色: '2b2b2e',
  灰色: '9aa0a6',
  藏青: '2a3a5e',
  雾蓝: '8fb0cf',
  卡其: 'c3a878',
  军绿: '66704a',
  酒红: '8a2f3c',
  粉色: 'eeb4bd',
  杏色: 'ecdcc0'
}
const SIZES = ['S M L XL XXL', '28 29 30 31 32 33', '35 36 37 38 39 40 41 42 43 44', '110 120 130 140 150']

/** Name, category, season, brand, colours, first and last size, cost, price, picture. */
const GOODS = `
纯棉圆领短袖 T恤 夏季 木棉 白色/黑色/雾蓝 S-XXL 26 79 tee
落肩印花短袖 T恤 夏季 南风 白色/杏色 S-XL 32 99 tee
冰丝条纹短袖 T恤 夏季 木棉 藏青/灰色 M-XXL 35 109 tee
亚麻翻领衬衫 衬衫 春季 南风 白色/卡其 S-XL 68 189 shirt
免烫商务衬衫 衬衫 四季 木棉 白色/雾蓝 M-XXL 72 199 shirt
牛津纺长袖衬衫 衬衫 秋季 木棉 雾蓝/粉色 S-XL 65 179 shirt
羊毛混纺开衫 外套 秋季 南风 杏色/酒红 S-L 118 329 coat
短款牛仔外套 外套 春季 北巷 藏青 S-XL 105 299 coat
双面呢大衣 外套 冬季 南风 卡其/黑色 S-L 320 899 coat
轻薄羽绒服 外套 冬季 北巷 黑色/军绿/酒红 M-XXL 198 599 coat
直筒牛仔裤 裤子 四季 北巷 藏青/黑色 28-33 78 229 trousers
九分西装裤 裤子 四季 木棉 黑色/灰色 28-32 69 199 trousers
束脚运动裤 裤子 春季 北巷 灰色/黑色 S-XL 52 149 trousers
高腰百褶裙 裙装 春季 南风 灰色/酒红 S-L 62 189 skirt
碎花雪纺连衣裙 裙装 夏季 南风 粉色/雾蓝 S-L 88 269 dress
针织修身连衣裙 裙装 秋季 南风 黑色/杏色 S-L 96 289 dress
复古小白鞋 女鞋 四季 轻步 白色 35-39 85 239 shoe
软底乐福鞋 女鞋 春季 轻步 黑色/杏色 35-39 92 259 shoe
英伦马丁靴 女鞋 冬季 轻步 黑色 35-40 138 399 boot
网面跑步鞋 男鞋 四季 轻步 黑色/灰色 39-44 110 319 shoe
头层牛皮皮鞋 男鞋 四季 轻步 黑色 39-43 156 459 shoe
儿童印花卫衣 童装 秋季 木棉 粉色/雾蓝/薄荷绿 110-150 42 129 shirt
帆布托特包 配饰 四季 北巷 杏色/黑色 均码 28 89 bag
棉麻渔夫帽 配饰 夏季 北巷 卡其 均码 16 49 hat
中筒棉袜三双装 配饰 四季 木棉 均色 均码 9 29 sock
弹力打底裤 裤子 四季 木棉 均色 S-L 24 69 trousers`

const CATEGORIES = { 服装: 'T恤 衬衫 外套 裤子 裙装 童装', 鞋靴: '女鞋 男鞋', 配饰: '' }

export function withCheckDigit(digits: string) {
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0)
  return digits + ((10 - (sum % 10)) % 10)
}
const barcode = (number: number) => withCheckDigit(`690${String(number).padStart(9, '0')}`)

/** What the shop sells, and what that is described with. */
export function newAssortment() {
  const brands = named('木棉 南风 轻步 北巷')
  const seasons = named('四季 春季 夏季 秋季 冬季')

  const colors = [
    { id: 0, name: '均色', status: 1, isDefault: 1, colorGroupId: 1 },
    ...named(Object.keys(COLORS).join(' ')).map((row) => ({ ...row, status: 1, colorGroupId: row.id < 4 ? 1 : 2 })),
    { id: 20, name: '荧光绿', status: 0, colorGroupId: 2 },
    { id: 21, name: '薄荷绿', status: 0, colorGroupId: 2 }
  ]
  const sizes = [
    { id: 0, name: '均码', status: 1, isDefault: 1, sizeGroupId: 1 },
    ...SIZES.flatMap((names, group) =>
      named(names, 1 + group * 20).map((row) => ({ ...row, status: 1, sizeGroupId: group + 1 }))
    )
  ]

  const categories = [{ id: -1, pid: 0, name: '未分类', level: 1, isLeaf: 1, ifShow: 1, showOrder: 0 }]
  const addCategory = (name: string, pid: number, isLeaf: number) => {
    const id = categories.length
    categories.push({ id, pid, name, level: pid ? 2 : 1, isLeaf, ifShow: 1, showOrder: id * 10 })
    return id
  }
  for (const [name, below] of Object.entries(CATEGORIES)) {
    const pid = addCategory(name, 0, below ? 0 : 1)
    for (const child of below.split(' ').filter(Boolean)) addCategory(child, pid, 1)
  }

  const goods = GOODS.trim()
    .split('\n')
    .map((line, index): Goods => {
      const [name = '', category, season, brand, colorNames = '', sizeRange = '', cost, price, shape] = line.split(' ')
      const id = index + 1
      const itsColors = colors.filter((color) => colorNames.split('/').includes(color.name))
      const [from, to = from] = sizeRange.split('-').map((size) => sizes.findIndex((row) => row.name === size))
      const itsSizes = sizes.slice(from, to! + 1)
      const skus = itsColors.flatMap((color) =>
        itsSizes.map((size) => ({ colorId: color.id, colorName: color.name, sizeId: size.id, sizeName: size.name }))
      )
      const pictures = itsColors.map((color, place) => ({
        id: id * 10 + place,
        imgId: id * 10 + place,
        imgUrl: `${PICTURES}/${shape}-${COLORS[color.name] ?? 'c9ced4'}.svg`,
        type: place ? 0 : 1
      }))
      return {
        id,
        name,
        goodsSn: `${shape?.[0]?.toUpperCase()}${1000 + id}`,
        barCode: barcode(id * 1000),
        factoryPrice: Number(cost),
        retailPriceArea: Number(price),
        tradePrice: Math.round(Number(price) * 0.6),
        categoryId: idOf(categories, category) ?? -1,
        colorIds: itsColors.map((color) => color.id).join(),
        sizeIds: itsSizes.map((size) => size.id).join(),
        unit: shape === 'shoe' || shape === 'boot' ? '双' : '件',
        // Each supplier has a brand.
        supplierId: idOf(brands, brand),
        blandId: idOf(brands, brand),
        seasonId: idOf(seasons, season),
        materialId: 1 + (index % 4),
        styleId: 1 + (index % 3),
        warnNumberLow: 2,
        warnNumberTop: 200,
        imgUrl: pictures[0]?.imgUrl,
        isOnSale: 1,
        showOrder: 100,
        packetNumber: 1,
        skus: skus.map((sku, place) => ({
          ...sku,
          id: id * 100 + place,
          goodId: id,
          skuBarCode: barcode(id * 1000 + place + 1)
        })),
        pictures,
        // Out of use, but still on labels.
        hiddenColors: itsColors.filter(({ status }) => !status).map((color) => color.id),
        hiddenSizes: [],
        createTime: Date.now() - (90 - id) * DAY
      }
    })

  return {
    colorGroups: named('基础色 流行色'),
    colors,
    sizeGroups: named('服装 裤装 鞋码 童装'),
    sizes,
    brands,
    materials: named('纯棉 羊毛 牛仔布 真皮'),
    units: named('件 双 条 套'),
    styles: named('休闲 通勤 运动'),
    seasons,
    categories,
    goods
  }
}
