import type { DrawingBatch } from '#common/protocol/records.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Batch } from './batch.ts'
import type { ParsedItem } from '../records/batchItems.ts'

/** What others have stored meanwhile. */
export type Others = readonly [DrawingBatch, ParsedItem[]][]

/** The server stores nothing of a batch when others have changed its objects first. */
export function isRefused({ changes }: Batch, others: Others): boolean {
  const changed = new Set(changes.flatMap(({ action, object }) => (action === 'create' ? [] : object.id)))
  return others.some(([, items]) => items.some(({ action, id }) => action !== 'destroy' && changed.has(id)))
}

/** Whether steps and others' work have an object in common, or something in which both have drawn. */
export function haveMet(drawing: DbDrawing, steps: readonly Batch[], others: Others): boolean {
  const names = new Set<string | undefined>()
  for (const { changes } of steps)
    for (const { object } of changes) {
      names.add(object.id)
      if (object.parentId !== drawing.id) names.add(object.parentId)
      names.add(object.attrs.extractId)
    }
  names.delete(undefined)
  const isShared = (owner: string | undefined) => owner !== drawing.id && names.has(owner)
  return others.some(([, items]) => items.some(({ id, record }) => names.has(id) || isShared(record?.parent_id)))
}
