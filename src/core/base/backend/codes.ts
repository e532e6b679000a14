/** What the backend calls states, kinds and answers of yes and no. Some kinds are words ("cash"), and stay. */
const CODE =
  /(?:[sS]tate|[sS]tatus|statusCode|StatusNo|[tT]ype|[mM]ode|Terminal|Range|Condition|Enabled?)$|^(?:statues|enable|gender|superimposed|registerSource|error_code|is[A-Z]\w*)$/
const ID = /^(?:id|val|pid)$|Id$/

/**
 * The backend sends codes as numbers or texts. Here they become numbers, for all who compare them or ask for a yes, which
 * "0" would pass for; so does the id 0, that of nobody. The reply itself is changed.
 *
 * Other ids stay: some are longer than a number can hold. So does what isn't named as a code (barcodeItem,
 * discountTypeValue) or stands in a JSON text (settings, the ticket's QR codes): whoever compares that makes it a number.
 */
export function readCodes<T>(reply: T): T {
  if (typeof reply !== 'object' || !reply) return reply
  const record = reply as Record<string, unknown>
  for (const name of Object.keys(record)) {
    const value = record[name]
    if (typeof value === 'object') readCodes(value)
    else if (
      typeof value === 'string' &&
      /^(?:0|[1-9]\d{0,4})$/.test(value) &&
      ((value === '0' && ID.test(name)) || CODE.test(name))
    )
      record[name] = Number(value)
  }
  return reply
}
