import type { Bbox } from '#geometry/base/types.ts'
import { mergeExtents } from '#geometry/base/bboxMath.ts'
import type { DbEntity } from '../objects/entity.ts'
import { getEntitiesOfEntity } from '../objects/walk.ts'

const fences = (values: number[]): [number, number] => {
  const sorted = values.filter((v) => !Number.isNaN(v)).sort((a, b) => a - b)
  const q1 = sorted[Math.floor(0.25 * sorted.length)]
  const q3 = sorted[Math.floor(0.75 * sorted.length)]
  const spread = 2 * (q3 - q1)
  return [q1 - spread, q3 + spread]
}

/** Leaves out boxes far from all others: a forgotten line a mile away must not make the plan a dot. */
export function removeOutliers(boxes: Bbox[]): Bbox[] {
  const [lowX, highX] = fences(boxes.flatMap((b) => [b.minX, b.maxX]))
  const [lowY, highY] = fences(boxes.flatMap((b) => [b.minY, b.maxY]))
  const out = (value: number, low: number, high: number) => (value < low || value > high ? 1 : 0)
  return boxes.filter(
    (b) =>
      out(b.minX, lowX, highX) + out(b.maxX, lowX, highX) + out(b.minY, lowY, highY) + out(b.maxY, lowY, highY) < 2,
  )
}

export const getEntitiesBbox = (entities: Iterable<DbEntity>): Bbox =>
  mergeExtents(Array.from(entities, (entity) => entity.bbox()))

/** The box of the entities without the outliers; a block counts once for each entity in it. */
export function getSmallestWrapperBbox(entities: Iterable<DbEntity>): Bbox {
  const boxes: Bbox[] = []
  for (const entity of entities) {
    const box = entity.bbox()
    if (Number.isNaN(box.minY)) continue
    const weight = getEntitiesOfEntity(entity)?.length || 1
    for (let i = 0; i < weight; i++) boxes.push(box)
  }
  return mergeExtents(removeOutliers(boxes))
}
