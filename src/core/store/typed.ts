import { createStore } from 'vuex'
import type { UserLoginInfo } from '@/api/session'

/* Vuex with types worked out from the modules: commit('user/SET_ACCOUNT_LIST', list) is checked, name and payload. */

// eslint-disable-next-line typescript/no-explicit-any
type AnyFunction = (...args: any[]) => any
type Functions = Record<string, AnyFunction>
type Rest<F extends AnyFunction> = Parameters<F> extends [unknown, ...infer R] ? R : []

type MutationsOf<State> = Record<string, (state: State, payload: never) => void>

/** What an action gets; commit knows the module's own mutations. */
export interface Context<State, Mutations extends Functions> {
  state: State
  /** For the few modules that need to know who is signed in. */
  rootState: { user: { userLoginInfo: UserLoginInfo | null } }
  commit<K extends keyof Mutations & string>(type: K, ...payload: Rest<Mutations[K]>): void
  /** Another module's mutation, addressed in full. */
  commit(type: `${string}/${string}`, payload: unknown, options: { root: true }): void
  dispatch(type: string, payload?: unknown, options?: { root: true }): Promise<unknown>
}

type Resets<State> = { RESET_STATE: (state: State) => void }

/** A part that the module doesn't have is inferred as "any name": that is none. */
type Named<T> = string extends keyof T ? Record<never, never> : T

interface StoreModule<State, M, A, G> {
  namespaced: true
  state: () => State
  mutations: M
  actions: A
  getters: G
}

/** A module that keeps its state across sign-out. */
export const lastingModule = <
  State extends object,
  M extends MutationsOf<State>,
  A extends Record<string, (context: Context<State, Named<M>>, payload: never) => unknown>,
  G extends Record<string, (state: State) => unknown>
>(
  state: () => State,
  parts: { mutations?: M; actions?: A; getters?: G }
): StoreModule<State, Named<M>, Named<A>, Named<G>> =>
  ({ namespaced: true, state, mutations: {}, actions: {}, getters: {}, ...parts }) as never

/** A module that sign-out puts back to its initial state, by its action reset. */
export const storeModule = <
  State extends object,
  M extends MutationsOf<State>,
  A extends Record<string, (context: Context<State, Named<M> & Resets<State>>, payload: never) => unknown>,
  G extends Record<string, (state: State) => unknown>
>(
  state: () => State,
  parts: { mutations?: M; actions?: A; getters?: G }
): StoreModule<State, Named<M> & Resets<State>, Named<A> & { reset: () => Promise<void> }, Named<G>> =>
  lastingModule(state, {
    getters: parts.getters,
    mutations: { RESET_STATE: (held: State) => void Object.assign(held, state()), ...parts.mutations },
    actions: {
      reset: async ({ commit }: { commit(type: 'RESET_STATE'): void }) => commit('RESET_STATE'),
      ...parts.actions
    }
  } as never) as never

// eslint-disable-next-line typescript/no-explicit-any
type Modules = Record<string, StoreModule<any, any, any, any>>
type All<T> = { [K in keyof T]: T[K] }[keyof T]
type Together<U> = (U extends unknown ? (member: U) => void : never) extends (all: infer I) => void ? I : never
/** { user: { mutations: { SET } } } becomes { 'user/SET' }. */
type Addressed<M extends Modules, Part extends 'mutations' | 'actions' | 'getters'> = Together<
  All<{ [N in keyof M & string]: { [K in keyof M[N][Part] & string as `${N}/${K}`]: M[N][Part][K] } }>
>

export interface TypedStore<M extends Modules, G extends Functions> {
  readonly state: { [N in keyof M]: ReturnType<M[N]['state']> }
  readonly getters: {
    readonly [K in keyof Addressed<M, 'getters'>]: ReturnType<Extract<Addressed<M, 'getters'>[K], AnyFunction>>
  } & {
    readonly [K in keyof G]: ReturnType<G[K]>
  }
  commit<K extends keyof Addressed<M, 'mutations'>>(
    type: K,
    ...payload: Rest<Extract<Addressed<M, 'mutations'>[K], AnyFunction>>
  ): void
  dispatch<K extends keyof Addressed<M, 'actions'>>(
    type: K,
    ...payload: Rest<Extract<Addressed<M, 'actions'>[K], AnyFunction>>
  ): Promise<Awaited<ReturnType<Extract<Addressed<M, 'actions'>[K], AnyFunction>>>>
  replaceState(state: unknown): void
  subscribe(listener: (mutation: { type: string; payload: unknown }) => void): () => void
}

export const typedStore = <M extends Modules, G extends Functions>(modules: M, getters: G) =>
  createStore<object>({ modules, getters } as never) as unknown as TypedStore<M, G>
