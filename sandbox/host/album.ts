/*
 * The files on the tablet: the album is whatever the browser can choose. What is saved, in the gallery or among the
 * downloads, lasts as long as the page.
 */

import { answerFor, moodOf } from './conduct.ts'

type Done<T = void> = (result: T) => void
type Failed = (error?: unknown) => void

/** By the last part of their address. */
const files = new Map<string, File>()
const fileAt = (address: string) => files.get(address.slice(address.lastIndexOf('/') + 1))

function getPictures(done: Done<{ images: object[] }>, failed: Failed, { max }: { max: number }) {
  if (moodOf('album') === 'off') return failed('没有存储权限')
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*', multiple: max > 1 })
  input.oncancel = () => failed('cancelled')
  input.onchange = () => {
    // The browser's chooser knows one file or many, not how many, so the surplus over max is cut
    // off here.
    const chosen = [...input.files!].slice(0, max)
    for (const file of chosen) files.set(file.name, file)
    done({ images: chosen.map(({ name, size }) => ({ uri: `file:///album/${name}`, size })) })
  }
  input.click()
}
export const ImagePicker = { getPictures, takePhoto: getPictures }

export const imageTools = {
  base64FromUrl(address: string, done: Done<string>, failed: Failed) {
    const read = () =>
      fetch(address)
        .then((reply) => reply.arrayBuffer())
        .then((content) => done(btoa(String.fromCharCode(...new Uint8Array(content)))), failed)
    answerFor('files', read, failed)
  },
  base64ToGallery(data: string, { prefix }: { prefix: string }, done: Done<string>, failed: Failed) {
    const name = `${prefix}.png`
    const save = () => {
      // What stands before the comma of a data URL is dropped; without a comma indexOf gives -1
      // and the whole text is decoded. atob yields one character per byte, hence charCodeAt.
      const content = Uint8Array.from(atob(data.slice(data.indexOf(',') + 1)), (byte) => byte.charCodeAt(0))
      files.set(name, new File([content], name, { type: 'image/png' }))
      done(`/gallery/${name}`)
    }
    answerFor('files', save, failed)
  }
}

/**
 * Gives an entry with just the two operations below. remove forgets the file here, so the same
 * address then fails.
 */
export function resolveLocalFileSystemURL(address: string, done: Done<object>, failed: Failed) {
  const file = fileAt(address)
  if (!file) return failed({ code: 1 })
  done({
    file: (told: Done<File>) => told(file),
    remove(removed: Done) {
      files.delete(file.name)
      removed()
    }
  })
}

/**
 * The progress is played after the content has arrived: five steps of 200 ms, so 1000 bytes are
 * told as 200, 400 and so on up to 1000.
 */
const STEPS = 5
const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

export class FileTransfer {
  onprogress?: (event: { lengthComputable: boolean; loaded: number; total: number }) => void
  private readonly stopper = new AbortController()
  abort = () => this.stopper.abort()

  async download(address: string, target: string, saved: Done<object>, failed: Failed) {
    try {
      // The controller serves as the options, since fetch reads its signal; an abort makes fetch
      // reject and ends in the catch below.
      const reply = await fetch(address, this.stopper)
      if (!reply.ok) return failed({ code: 1 })
      const content = await reply.blob()
      const total = content.size
      for (let step = 1; step <= STEPS; step++) {
        await pause(200)
        this.onprogress?.({ lengthComputable: true, loaded: (total * step) / STEPS, total })
      }
      const name = target.slice(target.lastIndexOf('/') + 1)
      files.set(name, new File([content], name))
      saved({ name, fullPath: target.replace('file://', ''), size: total })
    } catch {
      failed({ code: 3 })
    }
  }

  upload(
    address: string,
    host: string,
    done: Done<{ response: string }>,
    failed: Failed,
    { fileKey, fileName, mimeType, params }: Record<'fileKey' | 'fileName' | 'mimeType', string> & { params: object }
  ) {
    const form = new FormData()
    for (const [name, value] of Object.entries(params)) form.set(name, value)
    // The address must be that of a file kept earlier, by choosing, saving or downloading. Its
    // bytes go out under the name and type given here.
    form.set(fileKey, new File([fileAt(address)!], fileName, { type: mimeType }))
    // fetch resolves on error statuses too, so reply.ok parts the two; a request that fails
    // outright goes to the second handler.
    const send = () =>
      fetch(host, { method: 'POST', body: form }).then(
        async (reply) => (reply.ok ? done({ response: await reply.text() }) : failed({ http_status: reply.status })),
        failed
      )
    answerFor('files', send, failed)
  }
}
