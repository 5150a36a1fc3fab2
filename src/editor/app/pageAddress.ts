import { DrawingMode } from '#database/core/objects/enums.ts'

/** The part of a page that its address needs. */
export interface AddressPage {
  readonly location: Pick<Location, 'href'> & { assign(url: string): void }
  readonly history: Pick<History, 'replaceState' | 'state'>
}

export function getUrlDrawingId(href: string): string | undefined {
  const { searchParams } = new URL(href)
  return searchParams.get('drawing') || searchParams.get('drawingId') || undefined
}

/** The address of the open drawing in a mode. A locked one says nothing of the read mode. */
export function addressForMode(href: string, mode: DrawingMode, isLocked = false): string {
  const url = new URL(href)
  const drawingId = getUrlDrawingId(href)
  for (const key of ['drawing', 'drawingId', 'type']) url.searchParams.delete(key)
  if (drawingId) {
    url.searchParams.append('drawing', drawingId)
    if (mode === DrawingMode.read && !isLocked) url.searchParams.append('type', 'read')
  }
  return url.href
}

export function removeQueryKey(page: AddressPage, key: string): void {
  const url = new URL(page.location.href)
  url.searchParams.delete(key)
  page.history.replaceState(page.history.state, '', url.href)
}

/** With `ignoreJump` the page stays; otherwise it is loaded anew. */
export function showAddress(page: AddressPage, address: string, ignoreJump: boolean): void {
  if (ignoreJump) page.history.replaceState(page.history.state, '', address)
  else page.location.assign(address)
}
