/** What lower folders tell higher ones, which they may not import. */
type AppEvent =
  /** The backend no longer knows this login, and the user has read so. */
  | 'sessionLost'
  /** Login information has entered the store. */
  | 'loginSet'
  /** Everything that follows a sign-in has been loaded. */
  | 'signedIn'
  /** The session has ended on this device. */
  | 'signedOut'
  /** What a power cut had taken is there again, later than at the start: nothing was begun meanwhile. */
  | 'workPutBack'
  /** The backend has said whether customers join by the shop's code: window.isOpenRecentMemberScan. */
  | 'memberScanKnown'
  /** Money of a member has moved behind the page that is open. */
  | 'balancesChanged'
  /** Somebody wants to know, on the main channel and at once, whether there is a newer version. */
  | 'updateWanted'
  /** The same for the version that everybody gets; the user is also told when there is none. */
  | 'updateCheckWanted'

const listeners: Partial<Record<AppEvent, Set<() => void>>> = {}

/** Returns the function that stops listening. */
export function on(event: AppEvent, listener: () => void) {
  const set = (listeners[event] ??= new Set())
  set.add(listener)
  return () => void set.delete(listener)
}

/** A listener that throws stops neither the others nor the caller. */
export function emit(event: AppEvent) {
  for (const listener of listeners[event] ?? [])
    try {
      listener()
    } catch (failure) {
      console.error(`a listener to ${event} failed`, failure)
    }
}
