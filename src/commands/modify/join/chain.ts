import type { DbEntity } from '#database/core/objects/entity.ts'
import { copyItems, isClosed, reverseItems } from '#geometry/polyline/items.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'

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

/** What may still be joined, in order, found by its ends: thousands of lines take no longer than reading them. */
export class Candidates implements Iterable<Candidate> {
  private readonly left: Set<Candidate>
  private readonly cells = new Map<string, Set<number>>()

  constructor(private readonly list: readonly Candidate[]) {
    this.left = new Set(list)
    list.forEach(({ ends }, i) => {
      for (const { x, y } of ends) {
        const key = keyOf(x, y)
        const cell = this.cells.get(key)
        if (cell) cell.add(i)
        else this.cells.set(key, new Set([i]))
      }
    })
  }

  /** Those taken out meanwhile are passed over. */
  [Symbol.iterator](): Iterator<Candidate> {
    return this.left.values()
  }

  take(candidate: Candidate): void {
    this.left.delete(candidate)
  }

  /** The place of the first one that ends here. */
  private find(p: Point): number {
    const keys = new Set([-1, 1].flatMap((dx) => [-1, 1].map((dy) => keyOf(p.x + dx * 1e-5, p.y + dy * 1e-5))))
    let first = Number.POSITIVE_INFINITY
    for (const key of keys)
      for (const index of this.cells.get(key) ?? []) {
        if (!this.left.has(this.list[index])) this.cells.get(key)?.delete(index)
        else if (index < first && this.list[index].ends.some((end) => samePoint(end, p))) first = index
      }
    return first
  }

  /** The first one that ends at either point, and whether it does so at the first of them. */
  touching(start: Point, end: Point): { candidate: Candidate; isAtStart: boolean } | undefined {
    const atStart = this.find(start)
    const index = Math.min(atStart, this.find(end))
    const candidate = this.list[index]
    return candidate && { candidate, isAtStart: index === atStart }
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

/**
 * Lets the chain grow at both ends by the curves that touch it, until it is closed or nothing touches it any more. Gives
 * what it has taken, and what is left of the candidates.
 */
export function parseEntitiesAndSetPolylineItems(
  items: PolylineItem[],
  candidates: Candidates,
): [consumed: Candidate[], left: Candidates] {
  const consumed: Candidate[] = []
  while (!isClosed(items)) {
    const start = items[0].startPoint
    const end = items[items.length - 1].endPoint
    const next = candidates.touching(start, end)
    if (!next) break
    const { candidate, isAtStart } = next
    const reverse = samePoint(candidate.ends[isAtStart ? 0 : 1], isAtStart ? start : end)
    setPolylineItems(items, candidate.items, isAtStart ? 'unshift' : 'push', reverse)
    candidates.take(candidate)
    consumed.push(candidate)
  }
  return [consumed, candidates]
}
