import { openLink } from '@/core/base/links'

/** Opens an address from a remote file, which may lead to web pages and nowhere else. */
export function openRemoteLink(address = '', inApp = false) {
  const link = document.createElement('a')
  link.href = address
  if (address && /^https?:$/.test(link.protocol)) openLink(link.href, inApp)
}
