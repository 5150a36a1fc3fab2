import { guid } from '#common/ids.ts'
import type { BarItem } from '#common/program/bars.ts'
import { copyOf } from '../leftBar.ts'

/** Where a dragged tool goes. */

/** Where the pointer stands over a card. */
export type DropArea = 'outside' | 'prev' | 'mid' | 'next'

interface CardOptions {
  dir?: 'row' | 'column'
  /** The share of the card in its middle that takes what is dropped into it. */
  centerAreaThreshold?: number
  onlyInsertTop?: boolean
}

export function calcNewOffsetStatus(
  { x, y }: { x: number; y: number },
  rect: { left: number; top: number; right: number; bottom: number },
  dragged: BarItem | string,
  { dir = 'column', centerAreaThreshold = 0, onlyInsertTop }: CardOptions = {},
): DropArea {
  if (x < rect.left || x > rect.right || y < rect.top || y > rect.bottom) return 'outside'
  if (onlyInsertTop) return 'prev'
  const share = typeof dragged === 'string' || dragged.type === 'GROUP' ? 0 : centerAreaThreshold
  const [at, from, to] = dir === 'row' ? [x, rect.left, rect.right] : [y, rect.top, rect.bottom]
  const margin = ((to - from) * (1 - share)) / 2
  if (at - from <= margin) return 'prev'
  return to - at < margin ? 'next' : 'mid'
}

export interface Drag {
  data: BarItem | string
  /** Where it comes from; tools of the palette come from nowhere and stay there. */
  list?: BarItem[]
  index: number
}
export interface Drop {
  /** Without one the tool is taken out of its bar. */
  list?: BarItem[]
  /** Of the card under the pointer. */
  index: number
  area: DropArea
}

/** A tool that is dropped on another one makes a group of both. */
function dropIn(list: BarItem[], index: number, data: BarItem): void {
  const target = list[index]
  const children = [...(target.type === 'GROUP' ? (target.children ?? []) : [target]), data]
  const { icon, intlId } = target
  list[index] = {
    ...(target.type === 'GROUP' ? target : { type: 'GROUP', icon, intlId, key: guid() }),
    children,
  }
}

/** Ends a drag; whether anything is different now. */
export function endDrag(
  { data, list: from, index }: Drag,
  { list: to, index: card, area }: Drop,
  read: (key: string) => BarItem | undefined,
): boolean {
  if (area === 'outside') return false
  const isInto = area === 'mid'
  let at = card + (area === 'next' ? 1 : 0)
  if (from && from === to && !isInto && (at === index || at === index + 1)) return false
  if (isInto && from === to && card === index) return false
  const item = typeof data === 'string' ? read(data) : data
  if (!item) return false
  from?.splice(index, 1)
  if (from && from === to && at > index) at--
  if (to && isInto) dropIn(to, at, item)
  else to?.splice(at, 0, from ? item : copyOf(item))
  return true
}
