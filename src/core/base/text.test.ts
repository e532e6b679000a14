import { expect, test } from 'vitest'
import { containsEmoji, isPhoneNumber, isStrongPassword, isValidPassword, parseJson, removeControlChars } from './text'

test.each<[check: (text: string) => boolean, yes: string[], no: string[]]>([
  [isPhoneNumber, ['13800000001', '19912345678'], ['12800000001', '1380000000', '138000000011', '']],
  [(text) => isPhoneNumber(text, 'tel'), ['012345678', '88886666', '07551234567'], ['1234567', '0755-1234567']],
  [containsEmoji, ['红色👗'], ['红色', '']],
  [isValidPassword, ['12345678', 'a'.repeat(20)], ['1234567', 'a'.repeat(21), '1234 5678']],
  [isStrongPassword, ['Abcdef12_', 'Ab1!xxxx'], ['Abcdef123', 'abcdef1!', 'ABCDEF1!', 'Abc defg1!', 'Ab1!']]
])('%o', (check, yes, no) => {
  expect(yes.filter((text) => check(text))).toEqual(yes)
  expect(no.filter((text) => check(text))).toEqual([])
})

test('control characters go, the rest of the text stays', () => {
  expect(removeControlChars('A\b1\f\n2\r\t 3b')).toBe('A12 3b')
})

test.each([
  ['[{"id":1},null,"x",5,[],{"id":2}]', [{ id: 1 }, { id: 2 }]],
  ['{"rows":[{"paramList":[null],"tiers":[null,{"piece":2}]}]}', { rows: [{ paramList: [], tiers: [{ piece: 2 }] }] }],
  ['{"tags":[["tag","code",{"id":1}]]}', { tags: [['tag', 'code', { id: 1 }]] }],
  [
    '{"ids":[1,null,"a"],"pairs":[[1,2],[3,null]]}',
    {
      ids: [1, null, 'a'],
      pairs: [
        [1, 2],
        [3, null]
      ]
    }
  ]
])('what is no row among rows is left out: %s', (text, held) => {
  expect(parseJson(text)).toEqual(held)
})
