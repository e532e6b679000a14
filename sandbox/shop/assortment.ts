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
const NEW_GOODS = `
重磅纯色短袖 T恤 夏季 木棉 白色/黑色/灰色/军绿 S-XXL 34 99 tee
海魂条纹短袖 T恤 夏季 北巷 藏青/酒红 S-XL 30 89 tee
速干运动短袖 T恤 夏季 北巷 黑色/雾蓝 M-XXL 38 119 tee
修身打底长袖 T恤 秋季 南风 白色/黑色/杏色 S-L 36 109 tee
真丝混纺衬衫 衬衫 夏季 南风 白色/粉色 S-L 128 359 shirt
格纹法兰绒衬衫 衬衫 冬季 北巷 酒红/藏青 M-XXL 75 209 shirt
小立领亚麻衬衫 衬衫 夏季 木棉 白色/军绿 M-XL 70 199 shirt
连帽防风外套 外套 春季 北巷 军绿/黑色/藏青 S-XXL 135 369 coat
短款羊羔绒外套 外套 冬季 南风 杏色/卡其 S-L 142 399 coat
垂感西装外套 外套 四季 南风 黑色/灰色 S-XL 156 439 coat
中长款风衣 外套 秋季 南风 卡其/藏青 S-L 188 529 coat
工装多袋裤 裤子 四季 北巷 军绿/卡其/黑色 28-33 82 239 trousers
灯芯绒阔腿裤 裤子 秋季 南风 杏色/酒红 S-L 79 219 trousers
水洗牛仔短裤 裤子 夏季 北巷 雾蓝/黑色 28-32 58 159 trousers
加绒保暖裤 裤子 冬季 木棉 黑色/灰色 S-XXL 48 139 trousers
牛仔半身裙 裙装 四季 北巷 藏青/雾蓝 S-L 66 189 skirt
真丝吊带长裙 裙装 夏季 南风 黑色/杏色/粉色 S-L 135 389 dress
灯笼袖收腰连衣裙 裙装 春季 南风 白色/酒红 S-L 98 279 dress
绑带凉鞋 女鞋 夏季 轻步 黑色/杏色/白色 35-39 72 199 shoe
尖头单鞋 女鞋 四季 轻步 黑色/酒红 35-39 88 249 shoe
厚底雪地靴 女鞋 冬季 轻步 卡其/黑色 35-40 118 339 boot
低帮帆布鞋 男鞋 四季 轻步 白色/黑色/藏青 39-44 68 189 shoe
磨砂切尔西靴 男鞋 冬季 轻步 卡其/黑色 39-43 165 479 boot
休闲豆豆鞋 男鞋 春季 轻步 藏青/卡其 39-43 92 259 shoe
儿童纯棉短袖 童装 夏季 木棉 白色/粉色/雾蓝 110-150 22 69 tee
儿童牛仔背带裤 童装 春季 北巷 藏青 110-140 56 159 trousers
儿童轻薄羽绒服 童装 冬季 北巷 粉色/军绿 110-150 98 279 coat
儿童公主纱裙 童装 夏季 南风 粉色/白色 110-140 52 149 dress
牛皮通勤手提包 配饰 四季 南风 黑色/酒红 均码 118 339 bag
针织毛线帽 配饰 冬季 木棉 灰色/酒红/黑色 均码 18 59 hat
运动船袜五双装 配饰 夏季 木棉 均色 均码 12 39 sock
秋季新款样衣 未分类 秋季 南风 杏色 S-L 80 239 shirt
直播间福袋 未分类 四季 木棉 均色 均码 20 49 bag`

/** The shop opened with these; the others came later. */
export const FIRST_GOODS = GOODS.trim().split('\n').length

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

  const goods = (GOODS + NEW_GOODS)
    .trim()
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
        year: String(new Date().getFullYear()),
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
