const KEY = 'notGrantedLocationPermission'

/**
 * Searching for Bluetooth devices needs the location permission. Once the user has refused it, nothing reconnects by
 * itself until they search again.
 */
export const locationRefusal = {
  isNoted: () => localStorage.getItem(KEY) !== null,
  note: () => localStorage.setItem(KEY, 'true'),
  forget: () => localStorage.removeItem(KEY)
}
