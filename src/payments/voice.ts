import { isPC } from '@/core/base/platform'
import { useRetailCashierConfig } from '@/core/store/cashierConfig'

/** Says how much has arrived by phone, where the cashier wants it; the log is told what became of that. */
export function announceAmount(amount: string, note: { failed(errorMsg: string): void; silent(why: object): void }) {
  const { payVoiceBroadcast } = useRetailCashierConfig().getRetailCashierConfig()
  const voice = window.mediaFactory?.audio
  if (!voice || !payVoiceBroadcast)
    return note.silent({ mediaFactory: Boolean(voice), payVoiceBroadcast, isPC: isPC() })
  voice.start(amount, undefined, note.failed)
}
