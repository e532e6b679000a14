import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h } from 'vue'
import { FRESH, setContent } from '@/core/trade/labels/elements'
import ElementPanel from './ElementPanel.vue'
import { useDesigner } from './useDesigner'

test('a value that is taken away and put back keeps the words around it, at once or later, under its present name', async () => {
  const price = { text: '零售价', param: 'retailPriceArea', param_pre: '￥', param_suffix: '元' }
  const size = { text: '尺码', param: 'size', param_pre: '码 ', param_suffix: '' }
  const goodsData = { choices: [price, size].map(({ text, param }) => ({ text, val: param })) } as never
  const designer = useDesigner()
  designer.begin([{ ...FRESH.text, id: 1, selected: true, paramList: [{ ...price, text: '吊牌价' }, size] }])
  const panel = mount(
    { render: () => h(ElementPanel, { designer, goodsData, element: designer.currentSelectElement! }) },
    { global: { stubs: { TitledPopup: { template: '<div><slot /><slot name="footer" /></div>' } } } }
  )
  async function choose(...names: string[]) {
    await panel.get('input[readonly]').trigger('click')
    for (const name of [...names, '确定'])
      await panel
        .findAll('button')
        .find((one) => one.text().endsWith(name))!
        .trigger('click')
    return designer.currentSelectElement!.paramList
  }
  expect(await choose('零售价', '零售价')).toEqual([size, price])
  expect(await choose('尺码')).toEqual([price])
  expect(await choose('尺码')).toEqual([price, size])
  const perPiece = { ...price, param_suffix: '元/件' }
  designer.editElement((one) => setContent({ ...one, paramList: [perPiece] }, '特价'))
  designer.changeDataType('system')
  expect(await choose('零售价')).toEqual([perPiece])
})
