import { MAX_PREVIEW_ENTITY_NUM } from '#common/limits.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'

/** When fewer than this share could be seen, the preview would say nothing. */
const LEAST_SEEN = 0.05

type Counted = DbEntity & { getChildrenSize?(): number; getSimpleBlock?(pixel: number): DbEntity }

/** What is worth showing of very many entities, with `pixel` drawing units to one on the screen. */
export function thinned(entities: readonly Counted[], pixel: number): readonly DbEntity[] {
  const count = entities.reduce((sum, entity) => sum + (entity.getChildrenSize?.() ?? 1), 0)
  if (count <= MAX_PREVIEW_ENTITY_NUM) return entities
  const seen = entities.filter((entity) => {
    const { minX, minY, maxX, maxY } = entity.bbox()
    return maxX - minX > pixel || maxY - minY > pixel
  })
  const kept = seen.length > LEAST_SEEN * entities.length ? seen : entities
  return kept.map((entity) => entity.getSimpleBlock?.(pixel) ?? entity)
}
