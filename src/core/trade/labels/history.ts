/** States to go back to and forth again. None changes once it is in here. */
export interface History<State> {
  readonly states: readonly State[]
  readonly current: number
}

export const begin = <State>(state: State): History<State> => ({ states: [state], current: 0 })

/** What was changed without being recorded belongs to the state that it was changed in. */
const upToDate = <State>({ states, current }: History<State>, present: State) =>
  states.map((state, index) => (index === current ? present : state))

/** An operation led from the present state to the next. What had been undone can't come back. */
export const record = <State>(history: History<State>, present: State, next: State): History<State> => {
  const states = [...upToDate(history, present).slice(0, history.current + 1), next]
  return { states, current: states.length - 1 }
}

export const canGo = <State>({ states, current }: History<State>, step: 1 | -1) => current + step in states
export const go = <State>(history: History<State>, present: State, step: 1 | -1): History<State> =>
  canGo(history, step) ? { states: upToDate(history, present), current: history.current + step } : history
