import type { Life } from '../life'
import type { Settlement } from '../settlement/settlement'
import type { Begun } from './begun'

/** With what is due and who pays it how; the next sale can begin. */
export interface Settled extends Begun {
  settlement: Settlement
  life: Life
}
