import { buildId } from '#common/ids.ts'
import { isAboutSteps, MATRIX_PATCH_CODE, TypeEnum } from '#common/objectTypes.ts'
import type { BatchItem, ChangeItem, DrawingBatch, MovePayload, StoredRecord } from '#common/protocol/records.ts'
import type { Holder } from './drawings.ts'
import type { Slices } from './largeSteps.ts'

/** What others did meanwhile, with what a batch has to know of it. */
export interface Missed {
  batch: DrawingBatch
  touched: Touched[]
}

export interface Touched {
  action: string
  type: number
  id: string
  owner?: string
  moved?: Record<string, number[]>
  /** Whether it names one of the layers, blocks or styles that the batch deletes. */
  usesDeleted: boolean
}

/** What of a commit is looked at. */
interface Sent {
  revision?: number
  sessionId: string
  items: readonly BatchItem[]
  isAlone?: boolean
}

export const idOf = ({ payload }: BatchItem): string => (typeof payload === 'string' ? payload : payload.id)

/** What others may draw with. */
const tables = new Set<number | undefined>(
  (
    ['layer', 'extract', 'layout', 'textStyle', 'dimensionStyle', 'mLeaderStyle', 'tableStyle', 'hatchPattern'] as const
  ).map((name) => TypeEnum[name]),
)

export const deletedTables = (items: readonly BatchItem[]): ReadonlySet<string> =>
  new Set(items.flatMap((item) => (item.action === 'destroy' && tables.has(item.type) ? idOf(item) : [])))

const names = /"(\d+:[0-9a-f]{32}:\d+)"/gi

export function touchedBy({ action, type, payload }: ChangeItem, deleted: ReadonlySet<string>): Touched {
  // What it tells of earlier steps is no use of what they name.
  if (isAboutSteps(type)) return { action, type, id: '', usesDeleted: false }
  const value: string | (StoredRecord & Partial<MovePayload>) = JSON.parse(payload)
  if (typeof value === 'string') return { action, type, id: value, usesDeleted: false }
  let usesDeleted = false
  if (deleted.size) for (const [, name] of payload.matchAll(names)) usesDeleted ||= deleted.has(name)
  return { action, type, id: value.id, owner: value.parent_id, moved: value.moved, usesDeleted }
}

/**
 * Whether somebody has changed what a batch changes or deletes, or drawn in or with what it deletes, or done so much that
 * nobody can tell. Moves add up with whatever others do.
 */
export function* isOvertaken(
  drawing: Holder,
  { revision, sessionId, items, isAlone }: Sent,
  missed: readonly Missed[],
): Slices<boolean> {
  if (revision === undefined || revision >= drawing.revision) return false
  const others = missed.filter(({ batch }) => !sessionId || batch.sessionId !== sessionId)
  if (isAlone && others.length) return true
  const changed = new Set<string>()
  const owners = new Set<string>()
  for (const item of items) {
    yield 0
    if (item.action === 'create' || item.type === MATRIX_PATCH_CODE) continue
    const id = idOf(item)
    changed.add(id)
    if (item.action === 'destroy') owners.add(id)
  }
  if (!changed.size) return false
  if (missed.length < drawing.revision - revision) return true
  for (const { touched } of others)
    for (const { action, id, owner = '', moved, usesDeleted } of touched) {
      yield 0
      if (action === 'destroy') continue
      if (usesDeleted || (!moved && (changed.has(id) || owners.has(owner)))) return true
      for (const [type, list] of Object.entries(moved ?? {}))
        for (const index of list) {
          yield 0
          if (changed.has(buildId(Number(type), drawing.id, index))) return true
        }
    }
  return false
}

/** What others drew in blocks and on sheets that a batch deletes without its sender knowing of it. */
export function* leftBehind(items: readonly BatchItem[], missed: readonly Missed[]): Slices<BatchItem[]> {
  if (!missed.length) return []
  const destroyed = new Set<string>()
  for (const item of items) {
    yield 0
    if (item.action === 'destroy') destroyed.add(idOf(item))
  }
  if (!destroyed.size) return []
  const left = new Map<string, BatchItem>()
  for (const { touched } of missed)
    for (const { action, type, id, owner = '' } of touched) {
      yield 0
      if (action === 'destroy') left.delete(id)
      else if (action === 'create' && (destroyed.has(owner) || left.has(owner)))
        left.set(id, { action: 'destroy', type, payload: id })
    }
  return [...left.values()].filter((item) => !destroyed.has(idOf(item)))
}
