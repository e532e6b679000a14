import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { useDialCodeList } from './useDialCodeList'

test('dial codes come by the page, and a search begins anew', async () => {
  const { page, searchInter, interNationList, totalPage, nomoreNation } = useDialCodeList()
  expect([interNationList.value.length, totalPage.value]).toEqual([20, 13])
  page.value = 13
  expect([interNationList.value.length, nomoreNation.value]).toEqual([243, true])
  expect(interNationList.value[242]).toEqual({ val: '00236', text: '中非共和国', code: '+236' })

  searchInter.value = '中国'
  await nextTick()
  expect(page.value).toBe(1)
  expect(interNationList.value.map(({ val }) => val)).toEqual(['', '00886', '00853', '00852'])
  searchInter.value = '月球'
  expect([interNationList.value, nomoreNation.value]).toEqual([[], true])
})
