/*
 * Simulates the tablet's Bluetooth plugin for one scan gun and two printers, whose moods come from
 * the desk. A search reports the devices that are near, connecting files the one that answers
 * under its kind in the shared `connected` map, and prints, commands and scans then find their
 * target there. Both connecting and dropping raise an event on the document, so the page also
 * learns of a device that was lost without its doing. The listener at the end compares each new
 * state of the desk with that map.
 */
import type { BleDeviceRecord, BluetoothPlugin, DeviceKind } from '../../src/devices/native.ts'
import { DEVICES, type DeviceName } from '../desk/devices.ts'
import { answerFor, moodOf } from './conduct.ts'
import { onDesk, tellDesk } from './line.ts'

const REPORTS_EVERY = 800
const NO_LOCATION = 'Location permission not granted'

type BluetoothName = Exclude<DeviceName, 'usbPrinter'>
const PRINTERS: BluetoothName[] = ['ticketPrinter', 'labelPrinter']
const recordOf = (name: BluetoothName): BleDeviceRecord => ({ ...DEVICES[name], id: DEVICES[name].address })
/**
 * Goes by the address alone, so the record must carry one that stands in DEVICES; the `!` rests on
 * that.
 */
const nameOf = ({ address }: BleDeviceRecord) =>
  (['scanGun', ...PRINTERS] as const).find((name) => DEVICES[name].address === address)!

/**
 * Any mood but 'off' counts as near: a printer that is 'silent' or 'refuses' still turns up in a
 * search, and shows its mood only when answerFor is asked.
 */
const isThere = (name: BluetoothName) => moodOf('bluetooth') === 'on' && moodOf(name) !== 'off'
const happens = (event: string, fields: object) => document.dispatchEvent(Object.assign(new Event(event), fields))

const connected: Partial<Record<DeviceKind, BluetoothName>> = {}
/** Where the scan gun's notifications go. */
let notify: ((data: unknown) => void) | undefined

function connect(
  kind: DeviceKind,
  device: BleDeviceRecord,
  done: (result: unknown) => void,
  failed: (error: unknown) => void
) {
  const name = nameOf(device)
  // setTimeout hands its third argument on, so `failed` gets this text after two seconds.
  if (!isThere(name)) return setTimeout(failed, 2000, '连接失败，请确认设备已开机')
  answerFor(
    name,
    () => {
      // Filed before `done` runs, so that a print or command sent from inside `done` already finds
      // its device.
      connected[kind] = name
      // autoStart recalls this name to connect the same gun again; printers are not remembered.
      if (kind === 'scanner') void tellDesk('remember', { key: 'scanGun', value: name })
      done(device.address)
      happens('connectStateChange', { deviceType: kind, isConnected: true, device })
    },
    failed
  )
}

function drop(kind: DeviceKind) {
  const name = connected[kind]
  if (!name) return
  // Removed before the event goes out, so whoever hears it and asks again finds no connection. A
  // second drop of the same kind ends at the check above and raises no event.
  delete connected[kind]
  if (kind === 'scanner') notify = undefined
  happens('connectStateChange', { deviceType: kind, isConnected: false, device: recordOf(name) })
}

/** Reports what is near, again and again, until it is stopped. */
function search(names: BluetoothName[]) {
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(timer)
  return {
    start(found: (device: BleDeviceRecord) => void, failed: (error: unknown) => void) {
      // A start during a search replaces its timer; otherwise the older interval would run on with
      // nothing left to clear it.
      stop()
      if (moodOf('location') === 'off') return failed(NO_LOCATION)
      if (moodOf('bluetooth') === 'off') return failed('蓝牙未开启')
      // Nearness is asked at every tick, so a device that is switched on during the search appears
      // with the next report. The first report comes after 800 ms, not at once.
      timer = setInterval(() => names.filter(isThere).forEach((name) => found(recordOf(name))), REPORTS_EVERY)
    },
    stop(done: () => void) {
      stop()
      // Puts `done` into a later task, so the caller has returned from stop before it runs.
      setTimeout(done)
    }
  }
}
const printerSearch = search(PRINTERS)
const gunSearch = search(['scanGun'])

function print(done: () => void, failed: (error: unknown) => void, data: unknown) {
  const name = connected.printer
  if (!name) return failed('打印机未连接')
  const { cmdContent } = (data as { object: { cmdContent: string } }).object
  // Neither callback is called here. The printer goes off at the desk after 700 ms, and once that
  // state is reported the listener below drops the connection.
  if (moodOf(name) === 'vanishes') return void setTimeout(() => tellDesk('switch', { [name]: 'off' }), 700)
  answerFor(
    name,
    () => {
      void tellDesk('print', { printer: DEVICES[name].name, content: cmdContent })
      done()
    },
    failed
  )
}

/** The label printer's answers: firmware 1.1.7, and that it speaks TSC. */
const ANSWERS: Record<string, string> = {
  '1F 1A 1B 1D 03': `1F1A1B1D0305${[...'1.1.7'].map((sign) => sign.charCodeAt(0).toString(16)).join('')}`,
  '1F 1B 1A 1D 51': '1F1B1A1D5100'
}

export const BluetoothDevice: BluetoothPlugin = {
  getBluetoothStatus: (done) => done(moodOf('bluetooth') === 'on' ? 'open' : 'close'),
  async autoStart(done, failed) {
    const name = (await tellDesk('recall', { key: 'scanGun' })) as BluetoothName | ''
    if (name) connect('scanner', recordOf(name), done, failed)
    else failed('没有记忆的扫码枪')
  },
  scanPrinters: printerSearch.start,
  scanScanners: gunSearch.start,
  stopScanPrinters: printerSearch.stop,
  stopScanScanners: gunSearch.stop,
  connectPrinter: (device, done, failed) => connect('printer', device, done, failed),
  connectScanner: (device, done, failed) => connect('scanner', device, done, failed),
  disconnectPrinter(done) {
    drop('printer')
    done()
  },
  disconnectScanner(done) {
    drop('scanner')
    done()
  },
  readDeviceSn: (done, failed) => answerFor(connected.printer!, () => done('L40230817'), failed),
  getPairedPrinters: (done) => done([recordOf('ticketPrinter')]),
  enableNotificationService(_kind, data) {
    notify = data
    data('')
  },
  fromUtf8: (data) => new TextDecoder().decode(data as Uint8Array),
  printInstructions: print,
  // A command that is not in ANSWERS still succeeds, with an empty text. For the first one the
  // version's signs are appended in hex: 1.1.7 gives 31 2e 31 2e 37, so the reply is
  // 1F1A1B1D0305312e312e37.
  sendCmd: (done, failed, command) => answerFor(connected.printer!, () => done(ANSWERS[command] ?? ''), failed)
}

/** False when no scan gun sends it to the till. */
export function scanByGun(code: string) {
  // The result tells whether a gun is connected, not whether the code got through: a connected gun
  // that isn't 'on' swallows it, and the caller must not send it elsewhere.
  if (connected.scanner && moodOf('scanGun') === 'on') notify?.(new TextEncoder().encode(code))
  return Boolean(connected.scanner)
}

let wasOn = true
// conduct.ts is loaded first and so registered its own 'state' listener earlier; listeners run in
// that order, which is why moodOf gives the new moods here.
onDesk('state', () => {
  for (const kind of ['printer', 'scanner'] as const) if (connected[kind] && !isThere(connected[kind])) drop(kind)
  const isOn = moodOf('bluetooth') === 'on'
  // Only a change is reported. As `wasOn` begins as true, a desk that starts with Bluetooth off
  // causes a 'close' at its first state.
  if (isOn !== wasOn) happens('bluetoothStateChange', { state: isOn ? 'open' : 'close' })
  wasOn = isOn
})
