/**
 * How long the till waits for what is outside its page, in ms: the container's plugins, the desktop shell, the PC's
 * print service. What hasn't answered by then has failed. What a person answers (a permission, the camera, the album)
 * has no limit; it never covers the till, so that it can be left.
 */
export const LIMITS = {
  /** Whatever has no line of its own. */
  answer: 10_000,
  /** The camera, an album, a permission. */
  person: Infinity,
  /** Each start waits for these two. */
  host: 5000,
  credentials: 5000,
  /** From the content host, where the device has the last one. */
  deviceList: 2000,
  /** The container's last message goes. */
  toast: 500,
  clipboard: 5000,
  /** Between two signs that a file is on its way. */
  transfer: 60_000,
  /** All the steps by which a picture from elsewhere gets into the company's library. */
  pictureCopy: 30_000,
  /** Between two signs that a new version is on its way. */
  update: 60_000,

  /** To a printer or a scan gun, which may have to be switched on. */
  connection: 33_000,
  endOfSearch: 8000,
  printerSerial: 5000,
  printerLanguage: 3000,
  usbPresence: 1500,
  /** The tablet may ask the user first. */
  usbOpening: 30_000,
  printing: 10_000,
  /** The RFID assistant, with all that it still has of a reading. */
  tagReaderStop: 5000,
  pcPrinters: 10_000,
  /** A PC's printer may take its time: first the user is told, then the job counts as interrupted. */
  pcPrintingSilent: 30_000,
  pcPrinting: 120_000
}

export class NoAnswer extends Error {
  override message = '连接超时，请重试'
}

type Ask<T> = (done: (answer: T) => void, failed: (reason?: unknown) => void, heard: () => void) => void

/** The answer to a call with callbacks. It fails when nothing has been heard for so long; a sign of life is no answer. */
export const callInTime = <T>(ask: Ask<T>, limit = LIMITS.answer) =>
  new Promise<T>((resolve, reject) => {
    let silence: ReturnType<typeof setTimeout>
    const heard = () => {
      clearTimeout(silence)
      // A timer with no end would fire at once.
      if (limit < Infinity) silence = setTimeout(() => reject(new NoAnswer()), limit)
    }
    const ending =
      <Value>(end: (value: Value) => void) =>
      (value: Value) => {
        clearTimeout(silence)
        end(value)
      }
    heard()
    try {
      ask(ending(resolve), ending(reject), heard)
    } catch (error) {
      ending(reject)(error)
    }
  })

/** The same for what answers with a promise. */
export const inTime = <T>(answer: Promise<T>, limit?: number) =>
  callInTime<T>((done, failed) => void answer.then(done, failed), limit)
