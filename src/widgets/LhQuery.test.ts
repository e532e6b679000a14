import { mount } from '@vue/test-utils'
import { ElOption, ElSelect } from 'element-plus'
import { expect, test, vi } from 'vitest'
import LhSelect from './LhSelect.vue'
import LhQuery, { type QueryFieldConf } from './LhQuery.vue'

test('a search sends every field on show, and clearing brings the defaults back', async () => {
  const conf: QueryFieldConf[] = [
    { key: 'sn', type: 'input', label: '订单号', defaultValue: 'A1' },
    { key: 'mine', type: 'switch', label: '本机单据', defaultValue: false },
    { key: 'depot', type: 'select', label: '仓库' },
    { key: 'secret', type: 'input', label: '不显示', isHide: true, defaultValue: 'x' }
  ]
  const query = mount(LhQuery, { props: { conf } })
  const search = async () => {
    await query.trigger('submit')
    return query.emitted('on-query')!.at(-1)![0]
  }
  expect(await search()).toEqual({ sn: 'A1', mine: '', depot: '' })

  await query.find('input').setValue('B2')
  query.vm.setFormData('depot', 3)
  query.vm.setFormData('sn', '')
  const sent = await search()
  expect(sent).toEqual({ sn: 'B2', mine: '', depot: 3 })

  await query.find('button[type=button]').trigger('click')
  expect(await search()).toEqual({ sn: 'A1', mine: '', depot: '' })
  expect(sent).toMatchObject({ sn: 'B2' })
  expect(query.emitted('reset')).toHaveLength(1)
})

test('a searchable field offers all its options at once, and clearing ends its search', async () => {
  const onChange = vi.fn()
  const list = [
    { val: 0, text: '散客' },
    { id: 7, name: '件' }
  ]
  const searched = { type: 'search_select', label: '', list, searchConig: { onChange } } as const
  const query = mount(LhQuery, {
    props: {
      conf: [
        { key: 'id', ...searched },
        { key: 'name', ...searched, confValue: 'name' }
      ]
    }
  })
  const values = query
    .findAllComponents(ElSelect)
    .map((select) => select.findAllComponents(ElOption).map((option) => option.props('value')))
  expect(values).toEqual([
    ['', 0, 7],
    ['', 0, '件']
  ])

  query.findComponent(LhSelect).vm.$emit('update:inputModel', '王')
  query.findComponent(LhSelect).vm.$emit('updateSearch')
  await query.find('button[type=button]').trigger('click')
  expect(onChange.mock.calls).toEqual([['王'], ['']])
})
