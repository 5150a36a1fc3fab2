/*
 * Translates between three forms of a change: the item of a colleague's batch, the action item
 * that pairs a record with its live object, and the patch of the history. An incoming item is
 * parsed, matched to an object by identifier and given its local type name. The resulting action
 * item can go to `ensureEntity`, which writes to the object directly, or to `syncEntity`, which
 * hands a list of changes to `showChanges`. The undo helpers append to the caller's list, so the
 * order of calls is the order of the patches.
 */
import { objectClassManager } from '#common/program/classManager.ts'
import { isId } from '#common/ids.ts'
import { EspecialTypeEnum, getTypeName } from '#common/objectTypes.ts'
import type { Action } from '#common/protocol/records.ts'
import type { DbTransactionPayload } from '#database/api/batchWriters.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import type { ClassRegistry, DbDrawing } from '#database/core/drawing/drawing.ts'
import { type DbEntity, IDENTITY } from '#database/core/objects/entity.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { BlockDefinition } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { localTypeName, storedTypeName } from '#database/core/objects/typeNames.ts'
import { reverseArcAndEllipseArcIsSweep } from '#database/wire/records.ts'
import { showChanges } from './changes.ts'

/** Between the items of batches, applied changes and patches of the history. */

export function pushEntityMatrixUndoList(action: ActionItem, undoPatches: Patch[]): void {
  // The patch takes the matrix that the entity has now, so call this before moving it.
  const entity = action.entity as DbEntity
  undoPatches.push({
    action: 'update',
    type: EspecialTypeEnum.setEntityMatrix,
    payload: { parent_id: entity.parentId, id: entity.id, array: entity.tfMatrix ?? IDENTITY },
  })
}

/**
 * An anonymous block with three entities adds three create patches; a named or absent one adds
 * none.
 */
export function handleDestroyCustomBlockUndo(action: ActionItem, undoPatches: Patch[] = []): Patch[] {
  const block = action.entity as BlockDefinition | undefined
  if (block?.attrs.anonymous && typeof block.entities === 'function')
    for (const inner of block.entities())
      undoPatches.push({ action: 'create', type: inner.typeName, payload: inner.attrs })
  return undoPatches
}

export function convertTypeNameBeforeBatch(
  typeName: string,
  classes: ClassRegistry = objectClassManager as unknown as ClassRegistry,
): string {
  return storedTypeName(typeName, classes)
}

export function convertTypeNameAfterBatch(
  item: { action: Action; type: string; payload: unknown },
  drawing: DbDrawing,
): string {
  const { type, payload } = item
  const id = typeof payload === 'string' && isId(payload) ? payload : undefined
  // Answered before any parsing, since a deletion may carry a bare identifier instead of a record.
  if (item.action === 'destroy') return drawing.getObject(id)?.typeName ?? type
  const record = id ? drawing.getObject(id)?.attrs : typeof payload === 'string' ? JSON.parse(payload) : payload
  return (record && localTypeName(drawing, record as ObjectAttrs, type)) ?? type
}

/** A colleague's item as an applied change; `entity` is missing when this drawing has no such object. */
export function convertDbTransactionPayloadForSync(item: DbTransactionPayload, drawing: DbDrawing): ActionItem {
  let parsed: unknown = item.payload
  // Text may be encoded twice: the first round then yields a string and the second the record. An
  // identifier ends the loop at once.
  for (let depth = 0; depth < 2 && typeof parsed === 'string' && !isId(parsed); depth++) {
    try {
      parsed = JSON.parse(parsed)
    } catch {
      break
    }
  }
  const isRecord = typeof parsed === 'object' && parsed !== null
  const entity = drawing.getObject(isRecord ? (parsed as ObjectAttrs).id : (parsed as string))
  // The clone keeps later writes to the payload out of the live object's attributes.
  const payload: ObjectAttrs = isRecord
    ? (parsed as ObjectAttrs)
    : structuredClone(entity?.attrs ?? { id: parsed as string })
  const type = convertTypeNameAfterBatch({ ...item, payload: isRecord ? payload : parsed }, drawing)
  if (isRecord) {
    // The sender's `cid` means nothing here, so the local object's replaces it. This writes into
    // the parsed record itself.
    if (entity) payload.cid = entity.cid
    else delete payload.cid
    reverseArcAndEllipseArcIsSweep(payload, type)
  }
  return { action: item.action, payload, type: type || entity?.typeName || '', entity }
}

/** Makes the object of an applied change exist and match it. */
export function ensureEntity(drawing: DbDrawing, item: ActionItem): void {
  // Without a type, the identifier's prefix decides: "7:42" is looked up as "7".
  const typeName = item.type || getTypeName(item.payload?.id?.split(':', 1)[0]) || ''
  item.entity ??= drawing.createObject(typeName, typeof item.payload === 'object' ? item.payload : {})
  const { entity } = item
  // A matrix payload is no record, so it must not reach `reset`.
  if (item.type === EspecialTypeEnum.setEntityMatrix) return
  if (item.action === 'create' || item.action === 'update') entity.reset(item.payload)
  else if (item.action === 'destroy') entity.isDestroyed(true)
  else {
    console.error('Unhandled operation', item.action)
    return
  }
  drawing.commitObject(entity)
}

/** Applies changes to a drawing that no server hears of, such as a referenced one. */
export function syncEntity(drawing: DbDrawing, actions: readonly ActionItem[]): void {
  showChanges(
    drawing,
    actions.map(({ action, type, payload, entity, oldEntityAttrs }) => {
      // Creation comes last, so that an object already here isn't made twice.
      const object = entity ?? drawing.getObject(payload.id) ?? drawing.createObject(type, payload)
      return { action, object, before: oldEntityAttrs ?? object.originAttrs, after: payload }
    }),
  )
}
