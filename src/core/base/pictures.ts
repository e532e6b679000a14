import { deployment } from './deployment'
import { ServerConfig } from './serverConfig'

const { pictureDomain, pictureContentHost, pictureThumbHost, pictureVideoHost } = deployment

/** Stored addresses name fixed hosts; the server line in use may have others for the same pictures. */
const onOurHosts = (address: string) =>
  address.replace(pictureThumbHost, ServerConfig.imgServer).replace(pictureContentHost, ServerConfig.cdnServer)

/**
 * The address that shows a stored picture in the size of a list, large, or at a height in pixels; null without a
 * picture. Only the company's picture service offers sizes.
 */
export function getListPictureUrl(address?: string | null, large = false, height?: number): string | null {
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
