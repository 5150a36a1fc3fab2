import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { boxesMeet, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { isHere, takenAlong, withoutAlike } from '../records/carryOver.ts'
import { Course, type Tools } from './course.ts'
import type { Decision } from '../records/decision.ts'
import { isJoinedLine } from '../records/joinedLines.ts'
import { lineIn } from '../records/lineEnds.ts'
import { entitiesNamedIn, textsIn } from '../records/namesInRecords.ts'

const isNew = (drawing: DbDrawing, { action, own, payload, object }: Decision): boolean =>
  action === 'create' && own !== null && object instanceof DbEntity && payload.parent_id === drawing.id

/** Whether others may have moved that on which it was put. Lines that join find their way by themselves. */
const isPut = (drawing: DbDrawing, one: Decision): boolean => isNew(drawing, one) && !isJoinedLine(one.object)
const isNewLine = (drawing: DbDrawing, one: Decision): boolean => isNew(drawing, one) && isJoinedLine(one.object)

const NEAR = 1
/** Beside more nobody looks for what was put there. */
const MOST_MOVED = 500

interface Moved {
  object: DbEntity
  shape: ObjectAttrs
  present: ObjectAttrs
}

const boxOf = ({ drawing, typeName }: DbObject, record: ObjectAttrs): Bbox =>
  drawing.createTempEntity(typeName, record).bbox()

/** Passes may only have told it what lies beside it now. */
const hasGone = (object: DbObject | undefined, from: ObjectAttrs, to: ObjectAttrs): boolean =>
  object !== undefined && !sameData(boxOf(object, from), boxOf(object, to))

/** Whether a thing doesn't lie any more on what was there when it was put there. */
function hasLeft(drawing: DbDrawing, { object, payload }: Decision, moved: readonly Moved[]): boolean {
  const named = entitiesNamedIn(drawing, payload)
  const box = expandBbox(boxOf(object as DbEntity, payload), NEAR)
  // What names nothing is on what lies there.
  const isOn = ({ object: host, shape }: Moved) => (named.size ? named.has(host) : boxesMeet(box, boxOf(host, shape)))
  const place = payload.position ?? { x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 }
  return moved.some((one) => {
    if (!isOn(one)) return false
    const [was, is] = [one.shape, one.present].map((record) => {
      const ends = lineIn(record)
      return ends && new GeoLine(...ends).getNearest(place).minDist
    })
    return was === undefined || is === undefined || Math.abs(is - was) > NEAR
  })
}

/** As a person would move it, with all that goes along. */
function movedAnew(drawing: DbDrawing, { object, shape, present }: Moved, put: ReadonlySet<DbObject>): Decision[] {
  if (!isHere(drawing, object)) return []
  const update = (one: DbObject, payload: ObjectAttrs): Decision => {
    const { typeName: type, attrs: from } = one
    return { action: 'update', type, object: one, from, payload }
  }
  // The step may know already where others have taken its lines.
  const to = object.carriedOver(object.attrs, withoutAlike(object.attrs, shape, present), present)
  const along = takenAlong(object, object.attrs, to, (one) => put.has(one))
  return [update(object, to), ...along.map(([one, record]) => update(one, record))]
}

/**
 * What somebody put onto a thing that lies elsewhere now. The step is shown as he had made it, and then that thing is
 * moved under it: so all follows as it would have done if he had been first.
 */
export function onHostsAsTheyLie(
  tools: Tools,
  step: readonly Decision[],
  shapes: ReadonlyMap<DbObject, ObjectAttrs> = new Map(),
): readonly Decision[] {
  const { drawing, doAgain } = tools
  // What stands on something that is new as well goes with that.
  const lines = new Set(step.flatMap((one) => (isNewLine(drawing, one) ? (one.object?.selId ?? []) : [])))
  const isOnNew = ({ payload: { id: _id, extractId: _block, ...record } }: Decision) =>
    lines.size > 0 && [...textsIn(record)].some((text) => lines.has(text))
  const put = step.filter((one) => isPut(drawing, one) && !isOnNew(one))
  if (!put.length || !shapes.size || shapes.size > MOST_MOVED) return step
  const moved = [...shapes].flatMap(([object, shape]): Moved[] =>
    object instanceof DbEntity && isHere(drawing, object) && !sameData(object.attrs, shape)
      ? [{ object, shape, present: object.attrs }]
      : [],
  )
  if (!put.some((one) => hasLeft(drawing, one, moved))) return step

  const course = new Course(tools)
  try {
    course.bring(moved.map(({ object, shape }) => ({ object, record: shape })))
    const made = step.flatMap(({ object, action, from, payload }) => {
      if (!object || action === 'destroy') return object ? [{ object }] : []
      // Another line may lie in the place of the one that he has changed.
      const isOther = action === 'update' && from && !sameData(object.attrs, from)
      return [{ object, record: isOther ? object.carriedOver(object.attrs, from, payload) : payload }]
    })
    course.bring(made)
    const there = put.flatMap(({ object }) => (drawing.getObject(object?.selId) as DbEntity | undefined) ?? [])
    course.show(
      doAgain(
        '',
        moved.flatMap((one) => movedAnew(drawing, one, new Set(there))),
        { isTurned: true },
      ).changes,
    )
    const records = new Map<string | undefined, ObjectAttrs>()
    for (const object of there) for (const one of [object, ...object.childEntities()]) records.set(one.selId, one.attrs)
    const hosts = new Map(moved.map(({ object, present }) => [object.selId, { present, record: object.attrs }]))
    return step.map((one) => {
      const name = one.object?.selId ?? ''
      const host = one.action === 'update' && one.own !== null ? hosts.get(name) : undefined
      if (host) return { ...one, from: host.present, payload: host.record, own: undefined }
      const record = one.action === 'create' && records.get(name)
      if (!record) return one
      return { ...one, payload: record, own: undefined, isThere: hasGone(one.object, one.payload, record) }
    })
  } finally {
    course.giveUp()
  }
}
