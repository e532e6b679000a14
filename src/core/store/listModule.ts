import { listFrom } from './listFrom'
import { storeModule, type Context } from './typed'

/**
 * A module that holds one list: what its field, the mutation that sets it and the action that loads it are called, how
 * to ask for it, and where in the reply it stands.
 */
export const listModule = <
  Reply,
  Row extends object,
  Field extends string,
  Mutation extends string,
  Action extends string
>(
  field: Field,
  mutation: Mutation,
  action: Action,
  ask: (cache?: boolean) => Promise<Reply>,
  listOf: (reply: Reply) => Row[] | null | undefined
) => {
  type State = Record<Field, Row[]>
  const keep = (state: State, list?: Row[]) => void (state[field] = (list ?? []) as State[Field])
  const load = async ({ commit }: Context<State, Record<string, typeof keep>>, cache?: boolean) => {
    const reply = await ask(cache)
    const list = listFrom(reply, listOf(reply))
    if (list) commit(mutation, list)
  }
  return storeModule(() => ({ [field]: [] }) as unknown as State, {
    mutations: { [mutation]: keep } as Record<Mutation, typeof keep>,
    actions: { [action]: load } as Record<Action, typeof load>
  })
}
