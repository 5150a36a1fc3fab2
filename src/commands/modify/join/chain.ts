import type { DbEntity } from '#database/core/entity.ts'
import { copyItems, isClosed, reverseItems } from '#geometry/polyline/items.ts'
import type { Point, PolylineItem } from '#geometry/types.ts'
import { samePoint } from '#geometry/vec.ts'

/** A curve that may become a part of a polyline. */
export interface Candidate {
  entity: DbEntity
  items: PolylineItem[]
  ends: [first: Point, last: Point]
}

export function candidateOf(entity: DbEntity): Candidate {
  const items = [entity.toPolylineItem() ?? []].flat() as PolylineItem[]
  return { entity, items, ends: [items[0]?.startPoint, items[items.length - 1]?.endPoint] }
}

const CELL = 1
const keyOf = (x: number, y: number) => `${Math.floor(x / CELL)},${Math.floor(y / CELL)}`

/** What may still be joined, found by its ends, so that thousands of lines take no longer than reading them. */
export class Candidates {
  private readonly cells = new Map<string, Set<number>>()

  constructor(private readonly list: readonly Candidate[]) {
    list.forEach(({ ends }, i) => {
      for (const { x, y } of ends) {
        const key = keyOf(x, y)
        const cell = this.cells.get(key)
        if (cell) cell.add(i)
        else this.cells.set(key, new Set([i]))
      }
    })
  }

  /** Takes one out; false when it is gone already. */
  take(index: number): boolean {
    const cells = this.list[index].ends.map(({ x, y }) => this.cells.get(keyOf(x, y)))
    return cells.map((cell) => cell?.delete(index)).includes(true)
  }

  /** The place of the first one that ends here. */
  find(p: Point): number {
    const keys = new Set([-1, 1].flatMap((dx) => [-1, 1].map((dy) => keyOf(p.x + dx * 1e-5, p.y + dy * 1e-5))))
    let first = Number.POSITIVE_INFINITY
    for (const key of keys)
      for (const index of this.cells.get(key) ?? [])
        if (index < first && this.list[index].ends.some((end) => samePoint(end, p))) first = index
    return first
  }
}

/** Puts a curve at the end of the chain, or before its start. */
export function setPolylineItems(
  items: PolylineItem[],
  added: readonly PolylineItem[],
  place: 'push' | 'unshift',
  reverse: boolean,
): void {
  const copies = reverse ? reverseItems(added) : copyItems(added)
  if (place === 'unshift') items.unshift(...copies)
  else for (const item of copies) items.push(item)
}

/** Lets the chain grow at both ends by the curves that touch it, until it is closed or nothing touches it any more. */
export function parseEntitiesAndSetPolylineItems(
  items: PolylineItem[],
  list: readonly Candidate[],
  candidates = new Candidates(list),
): Candidate[] {
  const consumed: Candidate[] = []
  while (!isClosed(items)) {
    const start = items[0].startPoint
    const end = items[items.length - 1].endPoint
    const atStart = candidates.find(start)
    const index = Math.min(atStart, candidates.find(end))
    const next = list[index]
    if (!next) break
    const isBefore = index === atStart
    const reverse = samePoint(next.ends[isBefore ? 0 : 1], isBefore ? start : end)
    setPolylineItems(items, next.items, isBefore ? 'unshift' : 'push', reverse)
    candidates.take(index)
    consumed.push(next)
  }
  return consumed
}
