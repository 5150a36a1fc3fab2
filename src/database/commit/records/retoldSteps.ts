import type { BatchItem, DrawingBatch } from '#common/protocol/records.ts'
import { getTypeName, READS_CODE, STEPS_CODE } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Reads } from '#database/core/drawing/reads.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { localTypeName } from '#database/core/objects/typeNames.ts'
import { toWire } from '#database/wire/records.ts'
import type { Change } from './changes.ts'
import { known } from './batchItems.ts'
import type { Naming } from './naming.ts'

/** What belongs to no other step than the undo that tells it. */
export const OF_ITSELF = 0

/** What a step would do to things that others have erased: they may bring them back. */
export const IN_VAIN = -1

/** What a later step does since an earlier one was taken back, or done again. */
export interface Retold {
  revision: number
  changes: readonly Change[]
  reads?: Reads
}

interface StoredChange {
  action: Change['action']
  type: number
  id: string
  before?: ObjectAttrs
  after?: ObjectAttrs
  own?: ObjectAttrs | null
}

export const finalSteps = (steps: readonly Retold[], naming: Naming): Retold[] =>
  steps.map(({ revision, changes, reads }) => ({
    revision,
    reads,
    changes: changes.map((change) => {
      const final = (record: ObjectAttrs | undefined) => record && naming.final(change.object, record)
      return {
        ...change,
        before: final(change.before),
        after: final(change.after),
        own: change.own && final(change.own),
      }
    }),
  }))

/** By step, what everybody knows of it. */
export type KnownSteps = (revision: number) => ReadonlyMap<string, Change>

/** What a later step does as before is only named. */
export function stepItems(steps: readonly Retold[], naming: Naming, knownOf: KnownSteps): BatchItem[] {
  return finalSteps(steps, naming).map(({ revision, changes, reads }): BatchItem => {
    const former = knownOf(revision)
    const written = changes.map((change): StoredChange | string => {
      const { action, object, before, after, own } = change
      const id = object.selId
      const known = former.get(id)
      return known && isSame(known, change) ? id : { action, type: naming.typeCodeOf(object), id, before, after, own }
    })
    return { action: 'update', type: STEPS_CODE, payload: { id: 'steps', revision, changes: written, reads } }
  })
}

/** What a batch says of its step beside its changes. */
export interface About {
  /** What it has read. */
  reads?: Reads
  /** The earlier step that it takes back, or does again. */
  turns?: number
}

export const aboutItem = ({ reads, turns }: About): BatchItem[] =>
  reads || turns !== undefined ? [{ action: 'update', type: READS_CODE, payload: { id: 'about', reads, turns } }] : []

export function aboutIn({ content }: Pick<DrawingBatch, 'content'>): About {
  const item = content.find(({ type }) => type === READS_CODE)
  const { reads, turns } = item ? (JSON.parse(item.payload) as About) : {}
  return { reads, turns }
}

function isSame(one: Change, other: Change): boolean {
  const parts = ({ before, after, own }: Change) => [before, after, own].map((record) => record && toWire(record))
  return (
    one.action === other.action && sameData(parts(one), parts(other)) && (one.own === null) === (other.own === null)
  )
}

/** Nothing when the sender hasn't told. */
export function stepsIn(drawing: DbDrawing, { content }: DrawingBatch, knownOf: KnownSteps): Retold[] | undefined {
  const items = content.filter(({ type }) => type === STEPS_CODE)
  if (!items.length) return undefined
  const passing = new Map<string, DbObject>()
  const read = ({ action, type, id, before, after, own }: StoredChange): Change[] => {
    const record = after ?? before
    // Nothing is left of what was there only between two steps.
    const object = known(drawing, id) ?? passing.get(id) ?? (record && objectOf(drawing, type, record))
    if (object) passing.set(id, object)
    return object ? [{ action, object, before, after, own }] : []
  }
  return items.flatMap(({ payload }): Retold[] => {
    const { revision, changes, reads } = JSON.parse(payload) as {
      revision?: number
      changes: (StoredChange | string)[]
      reads?: Reads
    }
    if (revision === undefined) return []
    const former = knownOf(revision)
    const told = changes.flatMap((one) => (typeof one === 'string' ? (former.get(one) ?? []) : read(one)))
    return [{ revision, changes: told, reads }]
  })
}

/** Something that was there only between two steps. */
function objectOf(drawing: DbDrawing, type: number, record: ObjectAttrs): DbObject | undefined {
  const typeName = localTypeName(drawing, record, getTypeName(type))
  if (!typeName || !drawing.classes.isRegisteredClass(typeName)) return undefined
  const object = drawing.createObject(typeName, record)
  object.isDestroyed(true)
  drawing.forgetEntity(object)
  return object
}
