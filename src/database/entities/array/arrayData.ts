import type { EntityAttrs } from '#database/core/entity.ts'

/** The entities that an array repeats, as they stand in its record. */
export interface SourceRecord {
  typeName: string
  attrs: EntityAttrs
}

/** Drawings store the list as JSON text under a key; older ones hold plain lists. */
export type ArrayData = Record<string, unknown> | SourceRecord[]

const KEY = 'aaa'

function listIn(value: unknown): unknown[] {
  if (typeof value !== 'string') return Array.isArray(value) ? value : []
  try {
    const list = JSON.parse(value)
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}

const isSource = (record: any): record is SourceRecord =>
  typeof record?.typeName === 'string' && typeof record.attrs === 'object' && record.attrs !== null

export function readArrayData(data: unknown): SourceRecord[] {
  const lists = Array.isArray(data) ? [data] : Object.values(data ?? {}).map(listIn)
  return lists.flat().filter(isSource)
}

export const writeArrayData = (records: readonly SourceRecord[]): ArrayData => ({ [KEY]: JSON.stringify(records) })
