import { getCdnJson } from '@/api/content'
import type { Id } from '@/api/replies'

/**
 * A file of the content host that switches something for the companies it lists. Resolves with the file and whether
 * this company is listed, or with nothing when there is no such list: the switches then stay as they are.
 */
export async function companyFile<T extends object>(path: string, companyId: Id) {
  const file = await getCdnJson<(T & { list?: string }) | null>(path).catch(() => null)
  if (typeof file?.list !== 'string') return undefined
  return { file, isListed: file.list.split(',').includes(String(companyId)) }
}
