import type { Backup } from '../backup'
import type { RfidReading } from '../rfid/reading'
import type { Warehouse } from '../warehouse'
import type { Served } from './served'

/** All that a sale has before it is settled. */
export interface Begun extends Served {
  warehouse: Warehouse
  rfid: RfidReading
  backup: Backup
}
