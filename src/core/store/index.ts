import { nav } from './nav'
import { typedStore } from './typed'
import { user } from './user'

export const appStore = typedStore({ user, nav }, {})
