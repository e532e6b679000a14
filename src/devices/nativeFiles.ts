import { nativeFunction } from '@/core/base/host/plugins'
import { callInTime, LIMITS, NoAnswer } from '@/core/base/limits'
import { askPlugin } from './native'

/* The container's plugins for files and pictures, as the app calls them. Outside a container every call fails. */

const call = <T>(path: string, ...args: unknown[]) =>
  askPlugin<T>((done, failed) => {
    const plugin = nativeFunction(path)
    if (plugin) plugin(...args, done, failed)
    else failed('电脑端调用失败')
  })

interface FileEntry {
  file(done: (file: { size: number }) => void, failed: (error: unknown) => void): void
  remove(done: (result: void) => void, failed: (error: unknown) => void): void
}
const open = (address: string) => call<FileEntry>('resolveLocalFileSystemURL', address)

/** In bytes. */
export async function fileSize(address: string) {
  const entry = await open(address)
  return (await askPlugin<{ size: number }>((done, failed) => entry.file(done, failed))).size
}

export async function removeFile(address: string) {
  const entry = await open(address)
  await askPlugin<void>((done, failed) => entry.remove(done, failed))
}

export const base64FromUrl = (address: string) => call<string>('cordova.plugins.imageTools.base64FromUrl', address)

/** Tells the path of the saved picture. */
export const base64ToGallery = (data: string, options: { prefix: string; mediaScanner: boolean }) =>
  call<string>('cordova.plugins.imageTools.base64ToGallery', data, options)

interface FileTransfer {
  onprogress?: () => void
  abort?(): void
  upload(
    file: string,
    host: string,
    done: (result: { response: string }) => void,
    failed: (error: { http_status?: number }) => void,
    options: object
  ): void
}

/** Posts a file of the device as part of a form; resolves with the reply as text. One that stands still is given up. */
export async function uploadFile(
  address: string,
  host: string,
  options: { fileKey: string; fileName: string; mimeType: string; chunkedMode: boolean; params: object }
) {
  const transfer: FileTransfer = new window.FileTransfer!()
  try {
    return await callInTime<{ response: string }>((done, failed, heard) => {
      transfer.onprogress = heard
      transfer.upload(address, encodeURI(host), done, failed, options)
    }, LIMITS.transfer)
  } catch (error) {
    if (error instanceof NoAnswer) transfer.abort?.()
    throw error
  }
}
