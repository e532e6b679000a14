/** The records of a list that came from outside; whatever else stands there counts as absent, row by row. */
export const recordsIn = <T extends object>(list: readonly (T | null)[] | null | undefined): T[] =>
  Array.isArray(list) ? list.filter((row): row is T => typeof row === 'object' && row !== null) : []
