import { expect, test } from 'vitest'
import { appStore } from '@/core/store'
import type { BleDeviceRecord } from '../native'
import type { CompatibleScannerRule } from './compatibleRules'
import { judgeReport } from './judgeReport'

const rule = (name: string, more: Partial<CompatibleScannerRule> = {}) =>
  ({ name, showName: name.toUpperCase(), isUseForRetailApp: true, ...more }) as CompatibleScannerRule
const address = 'AA:BB:CC:DD:EE:0f'
const listed = [{ name: 'gun', address: '11:11' }]

test.each<[string, BleDeviceRecord & { advertising?: string }, CompatibleScannerRule[], string | string[]]>([
  ['a known model', { name: 'gun 7', address }, [rule('gun')], 'GUN_EE0F'],
  ['known by its advertisement only', { name: 'X', address, advertising: 'gun' }, [rule('gun')], '_EE0F'],
  [
    'called by a piece of its name',
    { name: 'gun-AB123', address },
    [rule('gun', { isSubstrName: true, substrStartIndex: 4, substrEndIndex: 2 })],
    'GUNAB'
  ],
  [
    'refused by one rule, taken by the next',
    { name: 'gun 7', address },
    [rule('gun', { isNameEqual: true }), rule('7', { isUseForRetailApp: false }), rule('gun 7', { showName: 'Y6' })],
    'GUN_EE0F'
  ],
  [
    'for another app',
    { name: 'gun', address },
    [rule('gun', { isUseForRetailApp: false })],
    ['rule-not-retail:gun', 'substring-hit-but-not-listed']
  ],
  [
    'only almost the name',
    { name: 'gun 7', address },
    [rule('gun', { isNameEqual: true })],
    ['name-equal-required:gun', 'substring-hit-but-not-listed']
  ],
  ['something else', { name: 'headphones', address }, [rule('gun')], ['no-substring-match-any-rule']],
  ['listed already', { name: 'gun', address: '11:11' }, [rule('gun')], ['already-in-ui-list']],
  ['listed under its other address', { name: 'gun', macAddress: '11:11' }, [rule('gun')], ['already-in-ui-list']],
  ['nowhere to connect to', { name: 'gun', macAddress: address }, [rule('gun')], ['matched-but-no-address']],
  ['no rules yet', { name: 'gun', address }, [], ['compat-list-empty']]
])('%s', (_, report, rules, outcome) => {
  appStore.commit('bluetooth/SET_COMPATIBLE_DEVICES', rules)
  const { gun, reasons } = judgeReport(report, rules, listed)
  expect(gun?.deviceFullName ?? reasons).toEqual(outcome)
})
