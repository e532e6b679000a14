import { inTime, LIMITS } from '../limits'
import { showFail, showSuccess, showText, whileBusy } from '../messages'

/** The way of older web views, which only copy what is selected. */
function copySelected(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.cssText = 'position: fixed; opacity: 0'
  document.body.append(field)
  field.select()
  try {
    return document.execCommand('copy')
  } catch {
    return false
  } finally {
    field.remove()
  }
}

export async function copyText(text: string, done = '复制成功') {
  const written = navigator.clipboard?.writeText(text).then(() => true)
  const isCopied = await inTime(Promise.resolve(written), LIMITS.clipboard).catch(() => false)
  if (isCopied || copySelected(text)) showSuccess(done)
  else showFail('复制失败，请稍后重试')
}

async function asPng(address: string) {
  const image = new Image()
  image.crossOrigin = 'anonymous'
  image.src = address
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = image.naturalWidth
  canvas.height = image.naturalHeight
  canvas.getContext('2d')!.drawImage(image, 0, 0)
  return new Promise<Blob>((resolve, reject) => canvas.toBlob((blob) => (blob ? resolve(blob) : reject())))
}

/**
 * Some browsers only let the clipboard be written during a tap, and take what is still to come. Older ones take only what
 * is there.
 */
async function writePicture(png: Promise<Blob>) {
  const write = (picture: Blob | Promise<Blob>) =>
    navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })])
  try {
    await write(png)
  } catch {
    await write(await png)
  }
}

/** A picture, as a picture; "what" says in a refusal what it shows. */
export async function copyPicture(address: string, what: string) {
  if (!navigator.clipboard?.write || !window.ClipboardItem) return showText('当前环境暂不支持复制图片')
  await whileBusy('正在复制图片...', async () => {
    const png = inTime(asPng(address))
    const written = writePicture(png).then(
      () => true,
      () => false
    )
    if (!(await png.catch(() => undefined))) return showFail(`${what}图片处理失败，请稍后重试`)
    if (await inTime(written, LIMITS.clipboard).catch(() => false)) showSuccess('图片已复制')
    else showFail('图片复制失败，请稍后重试')
  })
}
