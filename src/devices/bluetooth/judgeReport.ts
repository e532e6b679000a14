import type { BleDeviceRecord } from '../native'
import { getY6Name, type CompatibleScannerRule } from './compatibleRules'

/** Whether a device that was found belongs into the list of scan guns, under which name, and if not, why not. */
export function judgeReport(
  report: BleDeviceRecord,
  rules: CompatibleScannerRule[],
  listed: BleDeviceRecord[]
): { gun?: BleDeviceRecord; reasons: string[] } {
  if (!rules.length) return { reasons: ['compat-list-empty'] }
  if (listed.some(({ address }) => address === report.address || address === report.macAddress))
    return { reasons: ['already-in-ui-list'] }

  // Some models tell what they are only in their advertisement.
  const record = JSON.stringify(report)
  const reasons: string[] = []
  for (const { name, isUseForRetailApp, isNameEqual } of rules) {
    if (!record.includes(name)) continue
    if (!isUseForRetailApp) reasons.push(`rule-not-retail:${name}`)
    else if (isNameEqual && report.name !== name) reasons.push(`name-equal-required:${name}`)
    else if (!report.address) return { reasons: [...reasons, 'matched-but-no-address'] }
    else return { gun: { ...report, deviceFullName: getY6Name(report) }, reasons }
  }
  return { reasons: [...reasons, reasons.length ? 'substring-hit-but-not-listed' : 'no-substring-match-any-rule'] }
}
