const KNOWN =
  /.(\.(?:xlsx|xls|pdf|doc|docx|ppt|pptx|jpg|jpeg|png|gif|bmp|webp|zip|rar|7z|tar|gz|txt|csv|json|xml|html|mp4|mp3))$/i

/** The name at the end of the address, when it says what the file is; else a name of our own. */
export function guessDownloadFileName(address: string) {
  const last = address.slice(address.lastIndexOf('/') + 1).split('?')[0]!
  if (KNOWN.test(last)) return last
  const extension = KNOWN.exec(address.split('?')[0]!)?.[1]!.toLowerCase() ?? ''
  return `download_${Date.now()}${extension}`
}
