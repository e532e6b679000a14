import { getAllClientLevel, type ClientLevel } from '@/api/members'

/**
 * The company's member levels: a kept copy serves until the fresh list is there, for they may be changed on any device.
 * Resolves once there is something to show, or nothing to be had.
 */
export async function showLevels(show: (levels: ClientLevel[]) => unknown) {
  const ask = (mayBeKept: boolean) =>
    getAllClientLevel(mayBeKept).then(
      ({ statusCode, object }) => void (statusCode === 1 && show(object ?? [])),
      () => {
        // The request has told of it; those on show stay.
      }
    )
  await ask(true)
  void ask(false)
}
