/** Every province with its capital and some of that city's districts. */
const PLACES = `北京市 北京市 东城区 西城区 朝阳区 海淀区 丰台区
天津市 天津市 和平区 河西区 南开区
河北省 石家庄市 长安区 桥西区 裕华区
山西省 太原市 小店区 迎泽区 杏花岭区
内蒙古自治区 呼和浩特市 新城区 回民区 赛罕区
辽宁省 沈阳市 和平区 沈河区 铁西区
吉林省 长春市 南关区 朝阳区 宽城区
黑龙江省 哈尔滨市 道里区 南岗区 香坊区
上海市 上海市 黄浦区 徐汇区 静安区 浦东新区 闵行区
江苏省 南京市 玄武区 秦淮区 鼓楼区
浙江省 杭州市 上城区 拱墅区 西湖区 滨江区 余杭区
安徽省 合肥市 瑶海区 庐阳区 蜀山区
福建省 福州市 鼓楼区 台江区 仓山区
江西省 南昌市 东湖区 西湖区 青云谱区
山东省 济南市 历下区 市中区 槐荫区
河南省 郑州市 中原区 二七区 金水区
湖北省 武汉市 江岸区 江汉区 武昌区 洪山区
湖南省 长沙市 芙蓉区 天心区 岳麓区
广东省 广州市 越秀区 海珠区 天河区 白云区
广西壮族自治区 南宁市 兴宁区 青秀区 西乡塘区
海南省 海口市 秀英区 龙华区 美兰区
重庆市 重庆市 渝中区 江北区 沙坪坝区 南岸区
四川省 成都市 锦江区 青羊区 金牛区 武侯区 成华区 高新区
贵州省 贵阳市 南明区 云岩区 花溪区
云南省 昆明市 五华区 盘龙区 官渡区
西藏自治区 拉萨市 城关区 堆龙德庆区
陕西省 西安市 新城区 碑林区 雁塔区 未央区
甘肃省 兰州市 城关区 七里河区 安宁区
青海省 西宁市 城东区 城中区 城西区
宁夏回族自治区 银川市 兴庆区 金凤区 西夏区
新疆维吾尔自治区 乌鲁木齐市 天山区 沙依巴克区 新市区
台湾省 台北市 中正区 大安区 信义区
香港特别行政区 香港 中西区 湾仔区 九龙城区
澳门特别行政区 澳门 花地玛堂区 圣安多尼堂区`

/** Provinces have pid 0, cities the id of their province, districts that of their city. */
export const areas = () =>
  PLACES.split('\n').flatMap((line, index) => {
    const [province, city, ...districts] = line.split(' ')
    const id = (index + 1) * 10_000
    return [
      { id, pid: 0, areaName: province },
      { id: id + 100, pid: id, areaName: city },
      ...districts.map((areaName, place) => ({ id: id + 101 + place, pid: id + 100, areaName }))
    ]
  })
