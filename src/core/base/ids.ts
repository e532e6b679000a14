/** Ids and codes arrive as numbers or texts. */
export type Id = number | string

export type MaybeId = Id | null | undefined
export const isSameId = (one: MaybeId, other: MaybeId) => String(one) === String(other)
