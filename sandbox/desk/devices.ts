/** The devices around the till. The app's remote lists tell how each model is handled. */
export const DEVICES = {
  scanGun: { name: 'SG20-7F3A', address: 'A4:C1:38:20:7F:3A' },
  /** Paired with the tablet before. */
  ticketPrinter: { name: 'LH-T80', address: 'DC:0D:30:80:11:02' },
  /** Speaks Bluetooth Low Energy. */
  labelPrinter: { name: 'LH-L40-BLE', address: 'DC:0D:30:40:27:C5' },
  usbPrinter: { productName: 'KM-LH58', serialNumber: 'VARE5800021', deviceId: 1002 }
}
export type DeviceName = keyof typeof DEVICES

export const SCAN_GUNS = [
  {
    name: 'SG20',
    showName: 'SG20',
    isUseForRetailApp: true,
    serviceUuidForIOS: 'FEE7',
    characteristicsUuidForIOS: 'FEC8',
    serviceUuidForAndroid: '0000fee7-0000-1000-8000-00805f9b34fb',
    characteristicsUuidForAndroid: '0000fec8-0000-1000-8000-00805f9b34fb'
  }
]
export const PRINTERS = [
  { name: 'LH-L40', isShow: true, isUseBle: true, isReadDeviceSn: true, isGetPrintCommandType: true },
  { name: 'LH-T80', isShow: true }
]
export const LABEL_PRINTERS = ['L40', 'T80'].map((name) => ({
  nameForAndroid: name,
  modelStrForAndroid: name,
  nameForIOS: name,
  modelStrForIOS: name
}))

/** Printers that are installed on the PC. */
export const PC_PRINTERS = ['LH-T80S 票据打印机', 'LH-L40 标签打印机']

/** How something behaves: a device, Bluetooth as a whole, a permission, or what the tablet's host does itself. */
export type Mood = 'on' | 'off' | 'slow' | 'refuses' | 'silent' | 'vanishes'
export const moods = () => ({
  bluetooth: 'on' as Mood,
  location: 'on' as Mood,
  camera: 'on' as Mood,
  album: 'on' as Mood,
  files: 'on' as Mood,
  updates: 'on' as Mood,
  scanGun: 'on' as Mood,
  ticketPrinter: 'on' as Mood,
  labelPrinter: 'on' as Mood,
  usbPrinter: 'on' as Mood,
  pcPrinter: 'on' as Mood
})
export type Moods = ReturnType<typeof moods>

/** What the desk shows, and what the tablet's host goes by. */
export interface DeskState {
  moods: Moods
  /** Newest first. */
  papers: { id: number; printer: string; time: number; text: string }[]
  drawerOpened: number[]
  /** Where the PC's print service listens, and where it can. */
  printService: { port?: number; isMute: boolean; ports: number[] }
  /** The RFID reader, and how many tags lie on it. */
  assistant: { mood: 'on' | 'slow' | 'off'; isReading: boolean; onReader: number }
}
