/** Tells one sale, return or recharge from all others, from its beginning to its end. Works on pages over http too. */
export const newRecordId = () =>
  [Date.now(), ...crypto.getRandomValues(new Uint32Array(2))].map((part) => part.toString(36)).join('-')
