import type { EntityAttrs } from '#database/core/objects/entity.ts'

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

/** Client identifiers mean something only where one source names another, as a hatch its boundary. */
export function writeArrayData(records: readonly SourceRecord[]): ArrayData {
  const bare = records.map(({ typeName, attrs: { cid: _cid, ...attrs } }) => ({ typeName, attrs }))
  const text = JSON.stringify(bare)
  const isNamed = (cid: unknown) => typeof cid === 'string' && text.includes(`"${cid}"`)
  if (!records.some(({ attrs }) => isNamed(attrs.cid))) return { [KEY]: text }
  return { [KEY]: JSON.stringify(records.map((record, i) => (isNamed(record.attrs.cid) ? record : bare[i]))) }
}

/** Spacings between the items of a row; a single item has one all the same. */
export const gaps = (count: number): number => Math.max(count - 1, 1)

const isFullTurn = (radians: number): boolean => Math.abs(Math.abs(radians) - 2 * Math.PI) < 1e-6
export const isFullCircle = ({ items, itemAngle }: { items: number; itemAngle: number }): boolean =>
  isFullTurn(items * itemAngle)
/** Between items round a centre. On a full circle the last one would stand on the first. */
export const turns = (items: number, isFull: boolean): number => (isFull ? items : gaps(items))
/** From one item to the next, when all of them fill an angle. */
export const itemAngleIn = (fillAngle: number, items: number): number => fillAngle / turns(items, isFullTurn(fillAngle))
