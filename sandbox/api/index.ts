import type { Endpoints, OpenEndpoints } from '../http.ts'
import { account } from './account.ts'
import { attributes } from './attributes.ts'
import { company } from './company.ts'
import { goods } from './goods.ts'
import { images } from './images.ts'
import { members } from './members.ts'
import { reports } from './reports.ts'
import { printing } from './printing.ts'
import { openSession, session } from './session.ts'
import { suppliers } from './suppliers.ts'

/** What anybody may ask. */
export const openEndpoints: OpenEndpoints = openSession

/** What only those who are signed in may ask. */
export const endpoints: Endpoints = {
  ...session,
  ...printing,
  ...company,
  ...attributes,
  ...goods,
  ...members,
  ...account,
  ...images,
  ...reports,
  ...suppliers
}
