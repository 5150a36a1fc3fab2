import { isId } from '#common/ids.ts'

/**
 * The address of a file that the server keeps: by the identifier of an object, or by its path. With `inline` the
 * browser may show it, and the address carries the session; such an address is made when it is needed and never kept.
 */
export function getStaticResource(resource: string, inline: boolean, gateway: string, token = ''): string {
  if (!resource) return ''
  const query = inline ? `inline=true&Authorization=Basic-${encodeURIComponent(token.replace(' ', '_'))}` : ''
  const base = gateway.replace(/\/+$/, '')
  if (isId(resource)) return `${base}/uie/api/v1.0/file/${resource}?${query}`
  return `${base}/api/fileManagerHub/v1.0/fileTransfer/downloadByPath?path=${encodeURIComponent(resource)}&${query}`
}
