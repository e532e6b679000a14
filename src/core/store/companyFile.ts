import { getCdnJson } from '@/api/content'
import type { Id } from '@/api/replies'
import { SILENT } from '@/api/rows'
import { on } from '@/core/base/events'

/** Counts on whenever somebody signs in or out. */
let login = 0
on('loginSet', () => void login++)
on('signedOut', () => void login++)

/**
 * A file of the content host that switches something for the companies it lists. Resolves with the file and whether
 * this company is listed. With nothing the switches stay as they are: no list has come, or only after the login that
 * asked for it.
 */
export async function companyFile<T extends object>(path: string, companyId: Id) {
  const asking = login
  const file = await getCdnJson<(T & { list?: string }) | null>(path, SILENT).catch(() => null)
  if (login !== asking || typeof file?.list !== 'string') return undefined
  return { file, isListed: file.list.split(',').includes(String(companyId)) }
}
