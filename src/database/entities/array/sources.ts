import { convertTypeName } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { cloneBlockEntities } from '../block/copies.ts'
import { entityOf } from '../block/nestedRecords.ts'
import { readArrayData, type SourceRecord } from './arrayData.ts'

/** One source; no entity stands for a record whose class isn't there, which is kept as it is. */
export interface Source {
  record: SourceRecord
  entity?: DbEntity
}

export const sourcesOf = (drawing: DbDrawing, data: unknown): Source[] =>
  readArrayData(data).map((record) => ({
    record,
    entity: entityOf(drawing, { ...record.attrs, typeName: convertTypeName(record.typeName) }, 'temp'),
  }))

export function recordOf(entity: DbEntity): SourceRecord {
  const {
    id: _id,
    cid: _cid,
    parent_id: _parent,
    ...attrs
  } = entity.childEntities().length ? entity.toJSON() : entity.attrs
  // Sources may name each other.
  return { typeName: entity.typeName, attrs: entity.hasCid ? { ...attrs, cid: entity.cid } : attrs }
}

/** The sources after a change of each, which may answer an entity that takes its place. The given ones stay as they are. */
export const changedSources = (sources: readonly Source[], change: (copy: DbEntity) => DbEntity | void): Source[] =>
  sources.map((source) => {
    if (!source.entity) return source
    const copy = cloneBlockEntities(source.entity, false, undefined, true)
    const entity = change(copy) ?? copy
    return { record: recordOf(entity), entity }
  })
