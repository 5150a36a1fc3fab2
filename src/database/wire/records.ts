import { buildId, isCid, matchCid } from '#common/ids.ts'
import type { ChangeItem, Move, StoredRecord } from '#common/protocol/records.ts'
import { convertTypeName, getTypeName, ObjectNameEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { transformByteMessageToAttrs } from './byteRecords.ts'

/**
 * The one door between records in memory and the server. What loading, commits, their answers and colleagues' batches
 * bring or send passes here, so that every difference between the two sides is known in this folder alone.
 */

const hasSense = (typeName: string | undefined) =>
  typeName === ObjectNameEnum.Arc || typeName === ObjectNameEnum.EllipseArc

const typeOf = (record: ObjectAttrs): string | undefined =>
  getTypeName(record.id ? Number.parseInt(record.id, 10) : record.typeCode) ?? record.typeName

/**
 * Stored arcs and elliptical arcs say `isSweep` for counter-clockwise, those in memory for clockwise. The arcs inside
 * a polyline mean the same on both sides. Changes the record in place.
 */
export function reverseArcAndEllipseArcIsSweep(record: ObjectAttrs, typeName: string | undefined): void {
  if (hasSense(typeName) && typeof record.isSweep === 'boolean') record.isSweep = !record.isSweep
}

/** Polylines are named alike on both sides; only old records say otherwise. */
export const convertPolylineTypeName = (typeName: string, _mode?: 'submit' | 'inited'): string =>
  convertTypeName(typeName)

const isText = (value: unknown) => typeof value === 'string'
const isTextOrRecord = (value: unknown) => isText(value) || (typeof value === 'object' && value !== null)

/** What a whole drawing leans on while it is loaded. Anything may stand there, and must keep nobody from the rest. */
function dropOdd(record: ObjectAttrs): void {
  const { ids, nestedEntities, fontPath } = record
  if (ids !== undefined) keepList(record, 'ids', isText)
  if (nestedEntities !== undefined) keepList(record, 'nestedEntities', isTextOrRecord)
  if (fontPath !== undefined && !isText(fontPath)) delete record.fontPath
}

function keepList(record: ObjectAttrs, key: string, fits: (one: unknown) => boolean): void {
  const list: unknown = record[key]
  if (!Array.isArray(list)) delete record[key]
  else if (!list.every(fits)) record[key] = list.filter(fits)
}

/** Takes over a record that was just parsed: it is changed in place and belongs to the caller. */
export function fromWire(parsed: ObjectAttrs): ObjectAttrs {
  const record = parsed.byteMessage && !parsed.nestedEntities ? transformByteMessageToAttrs(parsed) : parsed
  // Few records have a sense, and this runs for every one of a drawing.
  if (record.isSweep !== undefined) reverseArcAndEllipseArcIsSweep(record, typeOf(record))
  // The client identifiers of other windows would answer for objects of this one.
  if (record.cid !== undefined) delete record.cid
  dropOdd(record)
  for (const nested of record.nestedEntities ?? []) if (typeof nested === 'object') fromWire(nested)
  return record
}

/** The stored form of a record in memory, which stays as it is. */
export function toWire(record: ObjectAttrs): StoredRecord {
  const stored = { ...record } as StoredRecord & ObjectAttrs
  delete stored.cid
  reverseArcAndEllipseArcIsSweep(stored, typeOf(stored))
  if (Array.isArray(stored.nestedEntities)) {
    // What has an identifier is stored as a record of its own.
    const own = stored.nestedEntities.filter((nested) => !nested?.id)
    if (own.length) stored.nestedEntities = own.map(toWire)
    else delete stored.nestedEntities
  }
  return stored
}

/**
 * The identifier of a change, and its record unless the object was deleted. Payloads are JSON text of a record or of
 * an identifier; some senders encode a record twice, others send a bare identifier.
 */
export function readChange({ payload }: ChangeItem): { id?: string; record?: ObjectAttrs } {
  let value: unknown = payload
  for (let depth = 0; depth < 2 && typeof value === 'string'; depth++) {
    try {
      value = JSON.parse(value)
    } catch {
      break
    }
  }
  if (typeof value === 'string') return { id: value }
  if (typeof value !== 'object' || value === null) return {}
  const record = value as ObjectAttrs
  return { id: record.id, record }
}

/** The identifiers of the objects that were moved, in a drawing. */
export const movedIds = ({ moved }: Move, drawingId: string): string[] =>
  Object.entries(moved).flatMap(([type, indexes]) => indexes.map((index) => buildId(Number(type), drawingId, index)))

/** Puts what `look` knows in place of client identifiers, wherever they stand. Answers the same record when none does. */
export function replaceClientIds<T>(value: T, look: (cid: string) => string | undefined): T {
  if (typeof value === 'string') {
    const whole: boolean = isCid(value)
    if (whole) return (look(value) ?? value) as T
    // Some attributes hold JSON text.
    return (value.includes('"c') ? value.replace(matchCid(), (cid) => look(cid) ?? cid) : value) as T
  }
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) {
    let list: unknown[] | undefined
    for (let i = 0; i < value.length; i++) {
      const next = replaceClientIds(value[i], look)
      if (next !== value[i]) (list ??= [...value])[i] = next
    }
    return (list ?? value) as T
  }
  const keys = Object.keys(value)
  let copy: Record<string, unknown> | undefined
  keys.forEach((key, at) => {
    const inner = (value as Record<string, unknown>)[key]
    const nextKey = isCid(key) ? (look(key) ?? key) : key
    const next = replaceClientIds(inner, look)
    if (!copy) {
      if (nextKey === key && next === inner) return
      copy = {}
      for (const earlier of keys.slice(0, at)) copy[earlier] = (value as Record<string, unknown>)[earlier]
    }
    copy[nextKey] = next
  })
  return (copy ?? value) as T
}
