/** For `@focus` of a field: what is typed next replaces what it held. */
export const selectText = ({ target }: Event) => (target as HTMLInputElement).select()
