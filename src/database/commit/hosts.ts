import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { boxesMeet, expandBbox } from '#geometry/base/bboxMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { isHere, movedRecord } from './carrying.ts'
import { Course, type Tools } from './course.ts'
import type { Decision } from './decide.ts'
import { isJoinedLine } from './joinedSince.ts'
import { lineIn } from './lineEnds.ts'
import { entitiesNamedIn } from './named.ts'

/** Whether others may have moved that on which it was put. Lines that join find their way by themselves. */
const isPut = (drawing: DbDrawing, { action, own, payload, object }: Decision): boolean =>
  action === 'create' &&
  own !== null &&
  object instanceof DbEntity &&
  payload.parent_id === drawing.id &&
  !isJoinedLine(object)

const NEAR = 1
/** Beside more nobody looks for what was put there. */
const MOST_MOVED = 500

interface Moved {
  object: DbEntity
  shape: ObjectAttrs
  present: ObjectAttrs
  /** Where it lies now. */
  box: Bbox
}

/** Whether a thing doesn't lie any more on what was there when it was put there. */
function hasLeft(drawing: DbDrawing, { object, payload }: Decision, moved: readonly Moved[]): boolean {
  const { typeName } = object as DbEntity
  const named = entitiesNamedIn(drawing, payload)
  // What names nothing is on what lies there.
  const box = named.size ? undefined : expandBbox(drawing.createTempEntity(typeName, payload).bbox(), NEAR)
  const isOn = ({ object: host, shape }: Moved) =>
    box ? boxesMeet(box, drawing.createTempEntity(host.typeName, shape).bbox()) : named.has(host)
  return moved.some((one) => {
    if (!isOn(one)) return false
    const [was, is] = [one.shape, one.present].map((record) => {
      const ends = lineIn(record)
      return payload.position && ends && new GeoLine(...ends).getNearest(payload.position).minDist
    })
    return was === undefined || is === undefined || Math.abs(is - was) > NEAR
  })
}

/** As a person would move it, with all that goes along. */
function movedAnew(drawing: DbDrawing, { object, shape, present, box }: Moved, put: ReadonlySet<DbObject>): Decision[] {
  if (!isHere(drawing, object)) return []
  const { attrs: from, typeName: type } = object
  const was = object.bbox()
  const by = { x: box.minX - was.minX, y: box.minY - was.minY }
  const isMove =
    Math.hypot(box.maxX - was.maxX - by.x, box.maxY - was.maxY - by.y) < 1e-3 && Math.hypot(by.x, by.y) > 1e-3
  const along = isMove ? (object.getPassiveModels?.() ?? []).filter((one) => put.has(one)) : []
  return [
    { action: 'update', type, object, from, payload: object.carriedOver(from, shape, present) },
    ...along
      .flatMap((one) => [one, ...one.childEntities()])
      .map((one): Decision => {
        const payload = movedRecord(one, one.attrs, by)
        return { action: 'update', type: one.typeName, object: one, from: one.attrs, payload }
      }),
  ]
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
  const put = step.filter((one) => isPut(drawing, one))
  if (!put.length || !shapes.size || shapes.size > MOST_MOVED) return step
  const moved = [...shapes].flatMap(([object, shape]): Moved[] =>
    object instanceof DbEntity && isHere(drawing, object) && !sameData(object.attrs, shape)
      ? [{ object, shape, present: object.attrs, box: object.bbox() }]
      : [],
  )
  if (!put.some((one) => hasLeft(drawing, one, moved))) return step

  const course = new Course(tools)
  try {
    course.bring(moved.map(({ object, shape }) => ({ object, record: shape })))
    const made = step.flatMap(({ object, action, payload }) =>
      object ? [{ object, record: action === 'destroy' ? undefined : payload }] : [],
    )
    course.bring(made)
    const there = put.flatMap(({ object }) => (drawing.getObject(object?.selId) as DbEntity | undefined) ?? [])
    course.show(
      doAgain(
        '',
        moved.flatMap((one) => movedAnew(drawing, one, new Set(there))),
        { isTurned: true },
      ),
    )
    const records = new Map<string | undefined, ObjectAttrs>()
    for (const object of there) for (const one of [object, ...object.childEntities()]) records.set(one.selId, one.attrs)
    return step.map((one) => {
      const record = one.action === 'create' && records.get(one.object?.selId)
      return record ? { ...one, payload: record, own: undefined } : one
    })
  } finally {
    course.giveUp()
  }
}
