import { getTypeCode } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { objectListKeys } from '#common/protocol/objectLists.ts'
import type { Move } from '#common/protocol/records.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { fromWire, movedIds } from '#database/wire/records.ts'

/** What a drawing is built from: its record with all its objects, and the record of its project. */
export interface DrawingInfo {
  drawing: ObjectAttrs
  project?: ObjectAttrs
}

/** A record line, or the record that stood on it. */
export type RecordLine = string | ObjectAttrs

const keyOf = (code: number): string => objectListKeys[code] ?? 'nestedEntities'

/** Without a name, or beneath what has none, an object can't be there; the others do without it. */
export function isNamed({ id, parent_id }: ObjectAttrs): boolean {
  if (typeof id === 'string' && typeof (parent_id ?? '') === 'string') return true
  console.error('An object without a sound name is left out', id, parent_id)
  return false
}

/** Which objects of a batch lie directly in which owner, in the order in which they come. */
export function handleBatchDirectDataRelations(
  items: readonly { payload: ObjectAttrs }[],
): { parentId: string; children: string[] }[] {
  const relations = new Map<string, string[]>()
  for (const { payload } of items) {
    const parentId = payload.parent_id ?? ''
    const children = relations.get(parentId)
    if (children) children.push(payload.id ?? '')
    else relations.set(parentId, [payload.id ?? ''])
  }
  return [...relations].map(([parentId, children]) => ({ parentId, children }))
}

function put(owner: ObjectAttrs, key: string, record: ObjectAttrs): void {
  const list = owner[key]
  if (Array.isArray(list)) list.push(record)
  else owner[key] = [record]
}

function place(record: ObjectAttrs, code: number, drawing: ObjectAttrs, owner?: ObjectAttrs): void {
  if (code === TypeEnum.sortentsTable) (owner ?? drawing).sortEntTable = record
  else if (owner) put(owner, 'nestedEntities', record)
  else put(drawing, keyOf(code), record)
}

/** The records that hold others: definitions, sheets, entities with parts. Most drawings have few. */
function ownersOf(inner: ObjectAttrs[], drawing: ObjectAttrs): Map<string, ObjectAttrs> {
  const owners = new Map<string, ObjectAttrs>()
  const named = new Set(inner.map((record) => record.parent_id))
  const types = new Set([...named].map(getTypeCode))
  const lists = [inner, ...[...new Set([...types].map(keyOf))].map((key) => drawing[key])]
  for (const list of lists)
    if (Array.isArray(list))
      for (const record of list)
        if (types.has(getTypeCode(record.id)) && named.has(record.id)) owners.set(record.id, record)
  return owners
}

/** The moves that the records don't hold, by the identifiers of the moved. */
function matricesOf(moves: readonly Move[], drawingId: string): Record<string, string> {
  const matrices: Record<string, string> = {}
  for (const move of moves) {
    const text = JSON.stringify([1, 0, 0, 1, ...move.offset])
    for (const id of movedIds(move, drawingId)) matrices[id] = text
  }
  return matrices
}

/**
 * Sorts the records of a drawing under their owners. An object without an owner among them falls to the drawing.
 * Nothing when no line holds the drawing's own record.
 */
export function analysisDrawingData(lines: Iterable<RecordLine>): DrawingInfo | undefined {
  /** What doesn't belong to the drawing itself, as far as that can be seen yet. */
  const inner: ObjectAttrs[] = []
  let drawing: ObjectAttrs | undefined
  let project: ObjectAttrs | undefined
  for (const line of lines) {
    const record = fromWire(typeof line === 'string' ? JSON.parse(line) : line)
    const code = typeof record.id === 'string' ? getTypeCode(record.id) : undefined
    if (code === TypeEnum.drawing) drawing = record
    else if (code === TypeEnum.project) project = record
    else if (record.id && code !== undefined && isNamed(record)) {
      if (drawing && record.parent_id === drawing.id) place(record, code, drawing)
      else inner.push(record)
    }
  }
  if (!drawing) return undefined
  const { moves } = drawing
  if (moves) {
    delete drawing.moves
    drawing.matrices = matricesOf(moves, drawing.id as string)
  }
  const owners = ownersOf(inner, drawing)
  for (const record of inner) place(record, getTypeCode(record.id), drawing, owners.get(record.parent_id ?? ''))
  return { drawing, project }
}
