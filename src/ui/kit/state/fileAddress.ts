import { getToken } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import { getStaticResource } from '#editor/app/staticResource.ts'

/** Where a browser finds a file by the path that others wrote; nothing for addresses that are no files. */
export function fileAddress(path: unknown): string | undefined {
  if (typeof path !== 'string' || !path) return undefined
  if (/^(https?|blob):/i.test(path)) return path
  if (/^[a-z][a-z\d+.-]*:/i.test(path)) return undefined
  return getStaticResource(path, true, ApiService.gateway, getToken())
}
