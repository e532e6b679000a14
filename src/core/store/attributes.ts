import {
  getAllBland,
  getAllSeasonList,
  getAllStyleList,
  getAllUnit,
  getMaterialListMul,
  type AttributeRow
} from '@/api/attributes'
import { answered } from './answered'
import { storeModule, type Context } from './typed'

/* Brands, materials, units, styles and seasons: one list each. Unless false is passed, a kept reply serves. */

const attributeList = <Field extends string, Mutation extends string, Action extends string>(
  field: Field,
  mutation: Mutation,
  action: Action,
  ask: (cache?: boolean) => Promise<AttributeRow[] | null | undefined>
) => {
  type State = Record<Field, AttributeRow[]>
  const keep = (state: State, list: AttributeRow[]) => void (state[field] = list as State[Field])
  const load = async ({ commit }: Context<State, Record<string, typeof keep>>, cache?: boolean) => {
    const list = await answered(ask(cache))
    if (Array.isArray(list)) commit(mutation, list)
  }
  return storeModule(() => ({ [field]: [] }) as unknown as State, {
    mutations: { [mutation]: keep } as Record<Mutation, typeof keep>,
    actions: { [action]: load } as Record<Action, typeof load>
  })
}

export const bland = attributeList('blandSelectData', 'getBindList', 'setBindList', getAllBland)
export const material = attributeList('materialSelectData', 'getMaterialList', 'setMaterialList', (cache) =>
  getMaterialListMul(cache).then((reply) => reply?.optionList)
)
export const unit = attributeList('UnitSelectData', 'getUnitList', 'setUnitList', getAllUnit)
// Companies without styles or seasons get an empty reply.
export const style = attributeList('styleSelectData', 'getStyleList', 'setStyleList', (cache) =>
  getAllStyleList(cache).then((reply) => reply || [])
)
export const season = attributeList('seasonSelectData', 'getSeasonList', 'setSeasonList', (cache) =>
  getAllSeasonList(cache).then((reply) => reply || [])
)
