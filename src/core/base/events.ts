/** Calls that would go up the house: below something happens, above somebody listens. */
interface Events {
  /** The backend no longer knows this login, and the user has read so. */
  sessionLost: void
  /** Login information has entered the store. */
  loginSet: void
  /** Everything that follows a sign-in has been loaded. */
  signedIn: void
  /** The session has ended on this device. */
  signedOut: void
  /** Somebody wants to know, on the main channel and at once, whether there is a newer version. */
  updateWanted: void
  /** The same for the version that everybody gets; the user is also told when there is none. */
  updateCheckWanted: void
}

type Listener<K extends keyof Events> = (detail: Events[K]) => void
const listeners: { [K in keyof Events]?: Set<Listener<K>> } = {}

/** Returns the function that stops listening. */
export function on<K extends keyof Events>(event: K, listener: Listener<K>) {
  const set = (listeners[event] ??= new Set<never>() as never) as unknown as Set<Listener<K>>
  set.add(listener)
  return () => void set.delete(listener)
}

export function emit<K extends keyof Events>(event: K, ...detail: Events[K] extends void ? [] : [Events[K]]) {
  for (const listener of (listeners[event] ?? []) as Iterable<Listener<K>>) listener(detail[0] as Events[K])
}
