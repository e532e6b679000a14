import { expect, test } from 'vitest'
import { faultOf, formOf, templateOf } from './templateForm'

test('a new template is an empty label of the usual size; with another size it keeps what is drawn on it', () => {
  const fresh = templateOf(formOf())
  const document = {
    command: 'tsc',
    width: 40,
    height: 30,
    copiesType: 1,
    paperType: 'gap',
    gap: 3,
    bLine: 3,
    tear: 1,
    direction: '1:0'
  }
  const printObj = { times: 1, printAsCurrentNum: false }
  const jsonContent = JSON.stringify({ document, printObj, content: [] })
  expect(fresh).toEqual({ name: '自定义标签模板', orderType: 203, jsonContent })

  const content = [{ labelName: 'qrcode', id: 1 }]
  const drawn = { ...fresh, id: 7, jsonContent: JSON.stringify({ document, printObj, content }) }
  const form = { ...formOf(drawn), labelHeight: 80, paperType: 'BLINE', printType: 'printAsCurrentNum' }
  const changed = templateOf(form, drawn)
  expect(changed.id).toBe(7)
  expect(JSON.parse(changed.jsonContent)).toEqual({
    document: { ...document, height: 80, paperType: 'bline' },
    printObj: { times: 1, printAsCurrentNum: true },
    content
  })
  expect(formOf(changed)).toEqual(form)
})

test.each([
  [{ name: '  ' }, '模板名称不能为空'],
  [{ name: '标'.repeat(21) }, '模板名称不能超过20个字符'],
  [{ name: ` ${'标'.repeat(20)} ` }, undefined],
  [{ count: '' }, '打印份数不能为空'],
  [{ count: '', printType: 'printAsCurrentNum' }, undefined]
])('a template with %j', (more, fault) => {
  expect(faultOf({ ...formOf(), ...more })).toBe(fault)
})
