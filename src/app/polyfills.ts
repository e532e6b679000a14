/* What the oldest web views don't have. The sources may use it, too: src/tsconfig.json lists the same in its "lib". */

function add(holder: object, name: string, value: unknown) {
  if (!(name in holder)) Object.defineProperty(holder, name, { value, writable: true, configurable: true })
}

add(Object, 'hasOwn', (holder: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(holder, key))

function at(this: ArrayLike<unknown>, index: number) {
  const whole = Math.trunc(index) || 0
  return this[whole < 0 ? this.length + whole : whole]
}
for (const { prototype } of [Array, String, Object.getPrototypeOf(Uint8Array)]) add(prototype, 'at', at)
