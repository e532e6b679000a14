import { answered } from './answered'
import { storeModule, type Context } from './typed'

/**
 * A module that holds one list: what its field, the mutation that sets it and the action that loads it are called, and
 * how to ask for it. A refusal or a reply without a list leaves what is held.
 */
export const listModule = <Row, Field extends string, Mutation extends string, Action extends string>(
  field: Field,
  mutation: Mutation,
  action: Action,
  ask: (cache?: boolean) => Promise<Row[] | null | undefined>
) => {
  type State = Record<Field, Row[]>
  const keep = (state: State, list?: Row[]) => void (state[field] = (list ?? []) as State[Field])
  const load = async ({ commit }: Context<State, Record<string, typeof keep>>, cache?: boolean) => {
    const list = await answered(ask(cache))
    if (Array.isArray(list)) commit(mutation, list)
  }
  return storeModule(() => ({ [field]: [] }) as unknown as State, {
    mutations: { [mutation]: keep } as Record<Mutation, typeof keep>,
    actions: { [action]: load } as Record<Action, typeof load>
  })
}
