import { getAllClientLevel, type ClientLevel } from '@/api/members'
import { tellMissing } from '@/core/base/backend/answer'
import { accepted } from '@/core/base/backend/reply'

/**
 * The company's member levels: a kept copy serves until the fresh list is there, for they may be changed on any device.
 * Resolves once they are on show, and fails when they can't be had.
 */
export async function showLevels(show: (levels: ClientLevel[]) => unknown) {
  const ask = (mayBeKept: boolean) =>
    getAllClientLevel(mayBeKept).then((reply) => void show(accepted(reply).object ?? []))
  const areShown = await ask(true).then(
    () => true,
    () => false
  )
  const fresh = ask(false)
  if (!areShown) return fresh
  fresh.catch((failure: unknown) => tellMissing('会员等级', failure))
}
