import { nav } from './nav'
import { typedStore } from './typed'

export const appStore = typedStore({ nav }, {})
