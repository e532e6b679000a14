// What libraries call and the oldest web views don't have.
const missing = Object as { hasOwn?(holder: object, key: PropertyKey): boolean }
missing.hasOwn ??= (holder, key) => Object.prototype.hasOwnProperty.call(holder, key)
