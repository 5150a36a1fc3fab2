import { isPause, type Parts, toEnd } from '#common/slices.ts'
import { CopyMap } from '#database/core/references/copyMap.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'

/** Makes copies name each other where their sources did. Answers the copies by the names of their sources. */
export const keepLinks = (sources: readonly DbEntity[], copies: readonly DbEntity[]): Map<string, DbEntity> =>
  toEnd(linking(sources, copies))
/** The same in parts. */
export function* linking(sources: readonly DbEntity[], copies: readonly DbEntity[]): Parts<Map<string, DbEntity>> {
  const byName = new Map<string, DbEntity>()
  const names = new Map<string, string>()
  sources.forEach((source, i) => {
    for (const name of [source.id, source.hasCid ? source.cid : undefined]) if (name) byName.set(name, copies[i])
  })
  if (!byName.size) return byName
  for (const [name, copy] of byName) names.set(name, copy.selId)
  const partners = new Set(names.values())
  const pairs = new CopyMap(sources.map((source, i) => [source, copies[i]]))
  let done = 0
  for (const copy of copies) {
    // Looks for what it follows under the old names.
    copy.updateRelationShipAtrerClone?.(pairs)
    copy.updateRefIds(names)
    copy.dropLoneRefs(partners)
    if (isPause(++done)) yield
  }
  return byName
}

/** Copies entities together, so that the copies are linked to each other as their sources are. */
export class ConnectRelationshipUtil {
  constructor(readonly drawing: DbDrawing) {}

  copyEntities(entities: readonly DbEntity[], _flag?: boolean): { entities: DbEntity[]; idMap: Map<string, DbEntity> } {
    const copies = entities.map((entity) => entity.clone())
    return { entities: copies, idMap: keepLinks(entities, copies) }
  }
}
