import {
  getAllColorList,
  getAllSizeList,
  getColorGroupList,
  getSizeAllGroupList,
  type AttributeGroup,
  type ColorRow,
  type SizeRow
} from '@/api/attributes'
import { listFrom } from './listFrom'
import { storeModule, type Context } from './typed'

/* Colours and sizes are kept alike, each under names of its own. */

const byId = (rows: (ColorRow | SizeRow)[]) => Object.fromEntries(rows.map(({ id, name }) => [id, name]))

/** What the fields, mutations and actions of one kind are called. */
interface Names {
  groups: string
  all: string
  inUse: string
  stopped: string
  /** Name by id. */
  names: string
  setGroups: string
  setAll: string
  setInUse: string
  setStopped: string
  loadGroups: string
  load: string
}

const twin = <Row extends ColorRow | SizeRow, const N extends Names>(
  name: N,
  askGroups: (cache?: boolean) => Promise<AttributeGroup[]>,
  ask: (filter: object, cache?: boolean) => Promise<{ rows: Row[] }>
) => {
  type State = Record<N['groups'], AttributeGroup[]> &
    Record<N['all' | 'inUse' | 'stopped'], Row[]> &
    Record<N['names'], Record<string, string> | null>
  type SetRows = (state: State, rows: Row[]) => void
  type SetGroups = (state: State, groups: AttributeGroup[]) => void
  type Store = Context<State, Record<string, SetRows & SetGroups>>

  const fresh = () => ({
    [name.groups]: [],
    [name.all]: [],
    [name.inUse]: [],
    [name.stopped]: [],
    [name.names]: null
  })
  const put = (field: string) => (state: State, value: unknown) => void Object.assign(state, { [field]: value })

  return storeModule(fresh as unknown as () => State, {
    mutations: {
      [name.setGroups]: put(name.groups),
      [name.setAll]: (state: State, rows: Row[]) =>
        void Object.assign(state, { [name.all]: rows, [name.names]: byId(rows) }),
      [name.setInUse]: put(name.inUse),
      [name.setStopped]: put(name.stopped)
    } as Record<N['setGroups'], SetGroups> & Record<N['setAll' | 'setInUse' | 'setStopped'], SetRows>,
    actions: {
      /** Unless false is passed, kept groups serve. */
      async [name.loadGroups]({ commit }: Store, cache?: boolean) {
        const reply = await askGroups(cache)
        const groups = listFrom(reply, reply)
        if (groups) commit(name.setGroups, [{ name: '全部', id: '0' }, ...groups])
      },
      /** Asks the backend unless Cache is true. */
      async [name.load]({ commit }: Store, { Cache = false }: { Cache?: boolean } = {}) {
        const reply = await ask({}, Cache)
        const rows = listFrom(reply, reply?.rows)
        if (!rows) return
        commit(name.setAll, rows)
        commit(
          name.setStopped,
          rows.filter(({ status }) => !status)
        )
        commit(
          name.setInUse,
          rows.filter(({ status }) => status === 1)
        )
      }
    } as Record<N['loadGroups'], (store: Store, cache?: boolean) => Promise<void>> &
      Record<N['load'], (store: Store, options?: { Cache?: boolean }) => Promise<void>>
  })
}

export const color = twin(
  {
    groups: 'colorGroup',
    all: 'allColorList',
    inUse: 'colors',
    stopped: 'stopUseColor',
    names: 'allColorMap',
    setGroups: 'getColorGroup',
    setAll: 'setAllColorList',
    setInUse: 'getColors',
    setStopped: 'getstopUseColor',
    loadGroups: 'setColorGroup',
    load: 'setColors'
  },
  getColorGroupList,
  getAllColorList
)

export const size = twin(
  {
    groups: 'sizeGroup',
    all: 'allSizeList',
    inUse: 'sizeArr',
    stopped: 'stopUseSize',
    names: 'allSizeMap',
    setGroups: 'getSizeGroup',
    setAll: 'setAllSizeList',
    setInUse: 'getsizeArr',
    setStopped: 'getstopUseSize',
    loadGroups: 'setSizeGroup',
    load: 'setSizes'
  },
  getSizeAllGroupList,
  getAllSizeList
)
