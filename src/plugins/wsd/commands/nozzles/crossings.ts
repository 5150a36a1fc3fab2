import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isPointInBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { MOST_PLACES } from '../../../shared/placing/arranging.ts'

/** Crossings that are found twice are never quite the same. */
const APART = 1

/** Of points that are closer than 1 the first one stays. */
export function apart(points: readonly Point[]): Point[] {
  const byCell = new Map<string, Point[]>()
  const cellOf = (x: number, y: number) => `${x} ${y}`
  return points.filter((point) => {
    const [x, y] = [Math.floor(point.x / APART), Math.floor(point.y / APART)]
    for (let i = x - 1; i <= x + 1; i++)
      for (let j = y - 1; j <= y + 1; j++)
        if (byCell.get(cellOf(i, j))?.some((known) => distance(known, point) < APART)) return false
    const own = byCell.get(cellOf(x, y))
    if (own) own.push(point)
    else byCell.set(cellOf(x, y), [point])
    return true
  })
}

/** Where the lines meet within the area. Each looks only at those beside it. */
export function crossingsIn(lines: readonly DbEntity[], area: Bbox): Point[] {
  const others = new AreaIndex<Indexed & { line: DbEntity }>()
  const found: Point[] = []
  for (const line of lines) {
    const box = line.bbox()
    for (const { line: other } of others.search(box))
      for (const point of line.intersectWith(other)) if (isPointInBbox(area, point)) found.push(point)
    if (found.length > 4 * MOST_PLACES) break
    others.add({ line }, box)
  }
  return apart(found)
}
