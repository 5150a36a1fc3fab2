/*
 * Carries the later steps that an undo or redo alters, as one item of a batch. On the way out,
 * records get their final names and each object is reduced to a type code and an id. On the way
 * in, `stepsIn` finds the objects again by id, or makes stand-alone ones for those that the
 * drawing doesn't know.
 */
import type { BatchItem, DrawingBatch } from '#common/protocol/records.ts'
import { getTypeName, STEPS_CODE } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { localTypeName } from '#database/core/objects/typeNames.ts'
import type { Change } from './changes.ts'
import { known } from './items.ts'
import type { Naming } from './naming.ts'

/** What belongs to no other step than the undo that tells it. */
export const OF_ITSELF = 0

/** What a later step does since an earlier one was taken back, or done again. */
export interface Retold {
  revision: number
  changes: readonly Change[]
}

interface StoredChange {
  action: Change['action']
  type: number
  id: string
  before?: ObjectAttrs
  after?: ObjectAttrs
  /**
   * JSON keeps null but drops undefined, so the two still differ after parsing.
   */
  own?: ObjectAttrs | null
}

export const finalSteps = (steps: readonly Retold[], naming: Naming): Retold[] =>
  steps.map(({ revision, changes }) => ({
    revision,
    changes: changes.map((change) => {
      // An absent record stays absent, and a null `own` stays null.
      const final = (record: ObjectAttrs | undefined) => record && naming.final(change.object, record)
      return {
        ...change,
        before: final(change.before),
        after: final(change.after),
        own: change.own && final(change.own),
      }
    }),
  }))

export function stepsItem(steps: readonly Retold[], naming: Naming): BatchItem {
  const written = finalSteps(steps, naming).map(({ revision, changes }) => ({
    revision,
    changes: changes.map(
      ({ action, object, before, after, own }): StoredChange => ({
        action,
        type: naming.typeCodeOf(object),
        id: object.selId,
        before,
        after,
        own,
      }),
    ),
  }))
  return { action: 'update', type: STEPS_CODE, payload: { id: 'steps', steps: written } }
}

/** Nothing when the sender hasn't told. */
export function stepsIn(drawing: DbDrawing, { content }: DrawingBatch): Retold[] | undefined {
  const item = content.find(({ type }) => type === STEPS_CODE)
  if (!item) return undefined
  const { steps } = JSON.parse(item.payload) as { steps: { revision: number; changes: StoredChange[] }[] }
  // An id that occurs in several changes or steps has to give the same object each time.
  const passing = new Map<string, DbObject>()
  return steps.map(({ revision, changes }) => ({
    revision,
    changes: changes.flatMap(({ action, type, id, before, after, own }): Change[] => {
      // Without an `after`, as when something is deleted, `before` has to describe the object.
      const object = known(drawing, id) ?? passing.get(id) ?? objectOf(drawing, type, (after ?? before) as ObjectAttrs)
      // Only this change is dropped; its step stays in the list, even if that leaves it empty.
      if (!object) return []
      passing.set(id, object)
      return [{ action, object, before, after, own }]
    }),
  }))
}

/** Something that was there only between two steps. */
function objectOf(drawing: DbDrawing, type: number, record: ObjectAttrs): DbObject | undefined {
  const typeName = localTypeName(drawing, record, getTypeName(type))
  if (!typeName || !drawing.classes.isRegisteredClass(typeName)) return undefined
  const object = drawing.createObject(typeName, record)
  // The changes need an object to refer to, but the drawing must not go on counting it among its
  // own.
  object.isDestroyed(true)
  drawing.forgetEntity(object)
  return object
}
