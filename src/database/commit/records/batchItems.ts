import { isId, isSymbolId } from '#common/ids.ts'
import { EspecialTypeEnum, getTypeName, isAboutSteps, MATRIX_PATCH_CODE } from '#common/objectTypes.ts'
import type { Action, BatchItem, ChangeItem, DrawingBatch, Move, MovePayload } from '#common/protocol/records.ts'
import { isPause, type Parts } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity, IDENTITY } from '#database/core/objects/entity.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { localTypeName } from '#database/core/objects/typeNames.ts'
import { fromWire, movedIds, readChange, toWire } from '#database/wire/records.ts'
import type { Point } from '#geometry/base/types.ts'
import { broughtTo, carryWaiting, goesWithOwner, type Inside, movedRecord, offsetOf } from './carryOver.ts'
import { type Change, matrixAfter } from './changes.ts'
import type { Ledger } from './ledger.ts'
import type { Naming } from './naming.ts'

/** Between the items of batches, the patches of the history and changes of the objects that are here. */

export interface ParsedItem {
  action: Action
  type: number
  id?: string
  record?: ObjectAttrs
  /** The object was moved, and its record stayed as it was. */
  offset?: Point
  /** As in `Change`. */
  own?: ObjectAttrs | null
}

const pointOf = ({ offset: [x, y] }: Move): Point => ({ x, y })

/** An item for each object. */
export function parseItem(item: ChangeItem): ParsedItem[] {
  const { action, type } = item
  const change = readChange(item)
  if (type !== MATRIX_PATCH_CODE || !change.record?.moved) {
    const own = item.own === undefined ? undefined : (JSON.parse(item.own) as ObjectAttrs | null)
    return [{ action, type, ...change, own: own && fromWire(own) }]
  }
  const move = change.record as MovePayload
  const offset = pointOf(move)
  return movedIds(move, move.id).map((id) => ({ action, type, id, offset }))
}

/** All that can be read of a batch of others. */
export const parseBatch = ({ content }: DrawingBatch): ParsedItem[] =>
  content.flatMap((item) => {
    if (isAboutSteps(item.type)) return []
    try {
      return parseItem(item)
    } catch (error) {
      console.error('A change of somebody else could not be read', error)
      return []
    }
  })

/** The objects that an item on its way to the server changes. */
export function idsOf({ type, payload }: BatchItem): string[] {
  if (typeof payload === 'string') return [payload]
  if (type === MATRIX_PATCH_CODE && payload.moved) return movedIds(payload as MovePayload, payload.id)
  return [payload.id ?? '']
}

/** What a request says of the changes. `isKept` is for a later page, which knows new objects by their client names. */
export function* itemsOf(
  drawingId: string,
  changes: readonly Change[],
  naming: Naming,
  isKept: boolean,
): Parts<BatchItem[]> {
  const items: BatchItem[] = []
  const moves = new Map<string, MovePayload>()
  let move: MovePayload | undefined
  let done = 0
  for (const change of changes) {
    if (isPause(++done)) yield
    const { action, object, before, after } = change
    const offset = offsetOf(change)
    if (offset && (change.offset || isId(object.id))) {
      const { x, y } = offset
      if (move?.offset[0] !== x || move.offset[1] !== y) {
        const key = `${x} ${y}`
        move = moves.get(key)
        if (!move) {
          move = { id: drawingId, offset: [x, y], moved: {} }
          moves.set(key, move)
          items.push({ action, type: MATRIX_PATCH_CODE, payload: move })
        }
      }
      const type = Number.parseInt(object.id as string, 10)
      const list = move.moved[type]
      if (list) list.push(object.orderIndex)
      else move.moved[type] = [object.orderIndex]
      continue
    }
    const type = naming.typeCodeOf(object)
    // A later page has them apart.
    const own =
      isKept || change.own === undefined ? {} : { own: change.own && toWire(naming.final(object, change.own)) }
    if (action === 'destroy') {
      const name = object.id ?? (before?.id as string) ?? object.cid
      // What has no identifier when the step leaves was made and taken back here, and the server never had it.
      if (isKept || isId(name)) items.push({ action, type, payload: name, ...own })
      continue
    }
    const payload = toWire(naming.final(object, after as ObjectAttrs))
    if (isKept && (action === 'create' || !payload.id)) payload.cid = object.cid
    items.push({ action, type, payload, ...own })
  }
  return items
}

/** The library symbols that these records show and the drawing doesn't know, each once. */
export function missingSymbols(drawing: DbDrawing, records: Iterable<ObjectAttrs | undefined>): string[] {
  const found = new Set<string>()
  for (const record of records) {
    // Parametric objects may be made from the parts of a symbol.
    const inside = record?.customedProps?.symbolId
    for (const id of [record?.symbolId, isSymbolId(inside) ? inside : undefined])
      if (id && !drawing.dataStore.getSymbol(id)) found.add(id)
  }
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

export const known = (drawing: DbDrawing, id: string): DbObject | undefined =>
  id === drawing.id ? drawing : id === drawing.project?.id ? drawing.project : drawing.getObject(id)

const placed = (entity: DbEntity, after: readonly number[]): Change => ({
  action: 'update',
  object: entity,
  matrix: { before: entity.tfMatrix ?? IDENTITY, after },
})

/** A move as patches of the objects that are here. */
export function movedBy(drawing: DbDrawing, move: MovePayload): Patch[] {
  const offset = pointOf(move)
  return movedIds(move, move.id).flatMap((id): Patch[] => {
    const object = drawing.getObject(id)
    if (!(object instanceof DbEntity)) return []
    const payload = { parent_id: object.parentId, id, array: matrixAfter(object.tfMatrix, offset) }
    return [{ action: 'update', type: EspecialTypeEnum.setEntityMatrix, payload }]
  })
}

/** What a colleague's batch does to own changes that are on their way. */
export interface Carried {
  /** These were changed by both, and the own changes are carried over. */
  objects: Set<DbObject>
  /** What the colleague drew in something that is being deleted here. */
  inside: Inside
  /** What he has changed on the server, whatever is shown here. The record after a move is there once it is shown. */
  stored: Change[]
}

/** What a colleague's batch changes here. */
export function changesOfOthers(
  drawing: DbDrawing,
  ledger: Ledger,
  items: readonly ParsedItem[],
  carried: Carried,
): Change[] {
  const changeOf = ({ action, id, record: parsed, offset, own }: ParsedItem): Change | undefined => {
    if (!id) return undefined
    const held = ledger.find(id)
    const object = known(drawing, id)
    const before = held ? held.record : object?.originAttrs
    const note = (one: DbObject, after?: ObjectAttrs) =>
      carried.stored.push({ action: after && !before ? 'create' : action, object: one, before, after, offset, own })
    if (offset && !held) {
      if (!(object instanceof DbEntity)) return undefined
      note(object)
      if (!object.isChanged) return placed(object, matrixAfter(object.tfMatrix, offset))
      if (object.originAttrs) object.setOriginAttrs(movedRecord(object, object.originAttrs, offset))
      return undefined
    }
    const record = parsed && action !== 'destroy' ? fromWire(parsed) : undefined
    if (held) {
      held.record = offset ? held.record && movedRecord(held.object, held.record, offset) : record
      note(held.object, held.record)
      carried.objects.add(held.object)
      return broughtTo(drawing, held.object, carryWaiting(held, held.record))
    }
    if (!record) {
      if (!object || action !== 'destroy') return undefined
      note(object)
      return { action, object, before }
    }
    if (!object) {
      const made = madeOf(drawing, record)
      if (made) note(made, record)
      if (!made || goesWithOwner(ledger, carried.inside, made, record)) return undefined
      return { action: 'create', object: made, after: record }
    }
    note(object, record)
    if (!object.isChanged) return { action: 'update', object, before, after: record }
    object.setOriginAttrs(record)
    return undefined
  }
  return items.flatMap((item) => {
    try {
      return changeOf(item) ?? []
    } catch (error) {
      // One damaged record must not keep the others away, nor whatever comes after them.
      drawing.dataStore.leaveOut(item.id ?? '', getTypeName(item.type), error)
      return []
    }
  })
}

/** The owners of what a batch makes or deletes. */
export function ownersOfContent(drawing: DbDrawing, items: readonly ParsedItem[]): Set<string> {
  const owners = items.flatMap(({ action, id, record }) =>
    action === 'update' ? [] : ((action === 'create' ? record : drawing.getObject(id)?.attrs)?.parent_id ?? []),
  )
  return new Set(owners)
}

/** Nothing when this program has no class for it. What is damaged is left out and stays on the server. */
function madeOf(drawing: DbDrawing, record: ObjectAttrs): DbObject | undefined {
  const typeName = localTypeName(drawing, record)
  if (!typeName || !drawing.classes.isRegisteredClass(typeName)) return undefined
  try {
    return drawing.createObject(typeName, record)
  } catch (error) {
    drawing.dataStore.leaveOut(record.id as string, typeName, error)
    return undefined
  }
}

/** What lies in a definition or on a sheet and would be left without it. The members of a group live on. */
export function contentOf(owner: DbObject & { entities?(): DbEntity[] }): DbEntity[] {
  if (owner instanceof DbEntity) return []
  return (owner.entities?.() ?? []).filter((entity) => entity.parentId === owner.selId && !entity.isDestroyed())
}

/** Steps of the history, or of an earlier page, as changes. */
export function changesOfPatches(drawing: DbDrawing, patches: readonly Patch[]): Change[] {
  const order: Record<Action, Change[]> = { create: [], update: [], destroy: [] }
  const destroyed = new Set<DbObject>()
  for (const { action, type, payload, from, offset } of patches) {
    if (!type) continue
    const object = known(drawing, payload.id ?? payload.cid ?? '')
    if (type === EspecialTypeEnum.setEntityMatrix) {
      if (object instanceof DbEntity) order.update.push(placed(object, payload.array))
    } else if (action === 'destroy') {
      // Others may have drawn in a block or on a sheet since.
      for (const gone of object ? [object, ...contentOf(object)] : [])
        if (!destroyed.has(gone)) {
          destroyed.add(gone)
          order.destroy.push({ action, object: gone, before: gone.originAttrs })
        }
    } else if (object) {
      const before = object.originAttrs
      let after = payload
      if (before && from && !sameData(before, from))
        after = offset ? movedRecord(object, before, offset) : object.carriedOver(before, from, payload)
      const isMove = offset && isId(object.id) && !object.isChanged
      order.update.push({ action: 'update', object, before, after, ...(isMove && { offset }) })
    } else if (action === 'create') {
      order.create.push({ action: 'create', object: drawing.createObject(type, payload), after: payload })
    }
    // An update of something that a colleague has deleted has nothing left to change.
  }
  return [...order.create, ...order.update, ...order.destroy]
}
