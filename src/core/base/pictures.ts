import { deployment } from './deployment'
import { ServerConfig } from './serverConfig'

const { pictureDomain, pictureContentHost, pictureThumbHost, pictureVideoHost } = deployment

/** Stored addresses name fixed hosts; the server line in use may have others for the same pictures. */
const onOurHosts = (address: string) =>
  address.replace(pictureThumbHost, ServerConfig.imgServer).replace(pictureContentHost, ServerConfig.cdnServer)

/** The backend's requests end in .ac, and it may keep pictures too: only the path tells them apart. */
function isRequest(address: string) {
  if (/^(data|blob):/i.test(address)) return false
  try {
    const { pathname } = new URL(address, location.href)
    const path = pathname.replace(/%([2-7][\da-f])/gi, (_, code: string) => String.fromCharCode(parseInt(code, 16)))
    return /\.ac(;[^/]*)?\/*$/i.test(path)
  } catch {
    // No browser asks for an address that it can't read.
    return false
  }
}

/**
 * What somebody has stored as a picture's address, if it is one: to show a request as a picture would send it, and sign
 * out everybody who sees it.
 */
export const pictureAddress = (address?: string | null) => (address && !isRequest(address) ? address : undefined)

/**
 * The address that shows a stored picture in the size of a list, large, or at a height in pixels; null without a
 * picture. Only the company's picture service offers sizes.
 */
export function getListPictureUrl(stored?: string | null, large = false, height?: number): string | null {
  const address = pictureAddress(stored)
  if (!address) return null
  const shown = onOurHosts(address)
  if (!address.includes(pictureDomain) || address.includes(pictureVideoHost) || address.includes('@')) return shown
  if (large) return `${shown}@!albumlarge`
  return height ? `${shown}?x-oss-process=image/resize,h_${height}` : `${shown}@!pic320wh`
}

const hostOf = (address: string) => new URL(address, location.href).host

/** Whether an absolute address is the picture service's. */
export function isOnPictureService(address: string) {
  const { protocol, host } = new URL(address)
  const hosts = [ServerConfig.cdnServer, ServerConfig.imgServer, pictureContentHost, pictureThumbHost].map(hostOf)
  return (
    protocol === 'https:' &&
    (hosts.includes(host) || (/^(cdn|thumb)\./.test(host) && host.endsWith(`.${pictureDomain}`)))
  )
}
