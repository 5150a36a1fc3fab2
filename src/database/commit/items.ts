import { EspecialTypeEnum, MATRIX_PATCH_CODE } from '#common/objectTypes.ts'
import type { Action, ChangeItem } from '#common/protocol/records.ts'
import type { DbDrawing } from '#database/core/drawing.ts'
import { DbEntity } from '#database/core/entity.ts'
import type { Patch } from '#database/core/history.ts'
import type { DbObject } from '#database/core/object.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import { localTypeName } from '#database/core/typeNames.ts'
import { fromWire, readChange } from '#database/wire/records.ts'
import { type Change, IDENTITY } from './changes.ts'
import type { Ledger } from './ledger.ts'

/** From the items of batches and the patches of the history to changes of the objects that are here. */

export interface ParsedItem {
  action: Action
  type: number
  id?: string
  record?: ObjectAttrs
}

export const parseItem = (item: ChangeItem): ParsedItem => ({
  action: item.action,
  type: item.type,
  ...readChange(item),
})

/** The library symbols that these records show and the drawing doesn't know, each once. */
export function missingSymbols(drawing: DbDrawing, records: Iterable<ObjectAttrs | undefined>): string[] {
  const found = new Set<string>()
  for (const record of records)
    if (record?.symbolId && !drawing.dataStore.getSymbol(record.symbolId)) found.add(record.symbolId)
  return [...found]
}

/** Symbols must be here before their references are drawn. */
export async function fetchSymbols(drawing: DbDrawing, items: readonly ParsedItem[]): Promise<void> {
  const missing = missingSymbols(
    drawing,
    items.map((item) => item.record),
  )
  if (!missing.length) return
  try {
    await drawing.options.initSymbols?.(drawing, { drawing: drawing.attrs }, missing)
  } catch (error) {
    console.error('Symbols could not be fetched', error)
  }
}

const known = (drawing: DbDrawing, id: string): DbObject | undefined =>
  id === drawing.id ? drawing : id === drawing.project?.id ? drawing.project : drawing.getObject(id)

const moved = (entity: DbEntity, after: number[]): Change => ({
  action: 'update',
  object: entity,
  matrix: { before: entity.tfMatrix ?? IDENTITY, after },
})

/** What a colleague's batch changes here. Objects with own changes on their way keep these; the ledger learns of it. */
export function changesOfOthers(drawing: DbDrawing, ledger: Ledger, items: readonly ParsedItem[]): Change[] {
  const changeOf = ({ action, type, id, record: parsed }: ParsedItem): Change | undefined => {
    if (!id) return undefined
    const held = ledger.find(id)
    const object = known(drawing, id)
    if (type === MATRIX_PATCH_CODE)
      return !held && object instanceof DbEntity && Array.isArray(parsed?.array)
        ? moved(object, parsed.array)
        : undefined
    const record = parsed && action !== 'destroy' ? fromWire(parsed) : undefined
    if (held) {
      held.record = record
      return undefined
    }
    if (!record) return object && action === 'destroy' ? { action, object, before: object.originAttrs } : undefined
    if (!object) {
      const typeName = localTypeName(drawing, record)
      if (!typeName || !drawing.classes.isRegisteredClass(typeName)) return undefined
      return { action: 'create', object: drawing.createObject(typeName, record), after: record }
    }
    if (!object.isChanged) return { action: 'update', object, before: object.originAttrs, after: record }
    // A command is at work on the object: its result will take the place of this record.
    object.setOriginAttrs(record)
    return undefined
  }
  return items.flatMap((item) => changeOf(item) ?? [])
}

/** Steps of the history, or of an earlier page, as changes. */
export function changesOfPatches(drawing: DbDrawing, patches: readonly Patch[]): Change[] {
  const order: Record<Action, Change[]> = { create: [], update: [], destroy: [] }
  for (const { action, type, payload } of patches) {
    if (!type) continue
    const object = known(drawing, payload.id ?? payload.cid ?? '')
    if (type === EspecialTypeEnum.setEntityMatrix) {
      if (object instanceof DbEntity) order.update.push(moved(object, payload.array))
    } else if (action === 'destroy') {
      if (object) order.destroy.push({ action, object, before: object.originAttrs })
    } else if (object) {
      order.update.push({ action: 'update', object, before: object.originAttrs, after: payload })
    } else if (action === 'create') {
      order.create.push({ action, object: drawing.createObject(type, payload), after: payload })
    }
    // An update of something that a colleague has deleted has nothing left to change.
  }
  return [...order.create, ...order.update, ...order.destroy]
}
