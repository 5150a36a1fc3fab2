import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, dot, lerp, samePoint, sub, unit } from '#geometry/base/vec.ts'

/** Lines that join where they meet, such as walls and pipes, when two people have worked at them at once. */

export type Ends = [Point, Point]
const NEAR = 1e-2

export const isJoinedLine = (object: DbObject | undefined): object is ParametricEntity =>
  isParametric(object) && (object.dependsOnNeighbours === true || object.joinsOthers === true)
/** Where it begins and ends, in whichever form its kind notes that. */
export function endsOf(record: ObjectAttrs | undefined): Ends | undefined {
  const { start, end, type, points, pipeItem } = record?.customedProps ?? {}
  const { startPoint, endPoint } = pipeItem ?? {}
  if (pipeItem) return pipeItem.type === 'line' && startPoint && endPoint ? [startPoint, endPoint] : undefined
  if (points?.length === 2) return [points[0], points[1]]
  return start && end && type !== 'arc' ? [start, end] : undefined
}
export function withEnds(record: ObjectAttrs, [start, end]: Ends): ObjectAttrs {
  const { customedProps } = record
  if (!customedProps?.points) return { ...record, customedProps: { ...customedProps, start, end } }
  const pipeItem = customedProps.pipeItem && { ...customedProps.pipeItem, startPoint: start, endPoint: end }
  return { ...record, customedProps: { ...customedProps, ...(pipeItem && { pipeItem }), points: [start, end] } }
}
const isAt = (a: Point, b: Point): boolean => samePoint(a, b, NEAR)

/**
 * Whether a new line is what is left of another one: it has one of its ends, and runs the same way from there. The step
 * itself may have moved that one before.
 */
export function goesOnIn(gone: DbObject, made: DbObject): boolean {
  const to = endsOf(made.attrs)
  if (!to || gone.typeName !== made.typeName || gone.parentId !== made.parentId) return false
  return [gone.originAttrs, gone.attrs].some((record) => {
    const from = endsOf(record)
    return [0, 1].some((i) =>
      [0, 1].some(
        (k) =>
          from && isAt(from[i], to[k]) && dot(unit(sub(from[1 - i], from[i])), unit(sub(to[1 - k], to[k]))) > 1 - 1e-6,
      ),
    )
  })
}

/** How far apart two lines lie, end by end. */
export function linesApart(one: ObjectAttrs, other: ObjectAttrs): number {
  const [a, b] = [endsOf(one), endsOf(other)]
  return a && b ? distance(a[0], b[0]) + distance(a[1], b[1]) : 0
}

export function haveSameEnds(one: ObjectAttrs, other: ObjectAttrs): boolean {
  const [a, b] = [endsOf(one), endsOf(other)]
  return a && b ? a.every((end, i) => isAt(end, b[i])) : a === b
}

/** From where the ends of a line still have to go to `to`: one that is there already has been taken there by others. */
export function endsLeft(present: ObjectAttrs, from: ObjectAttrs, to: ObjectAttrs): Ends | undefined {
  const [now, former, goal] = [present, from, to].map(endsOf)
  if (!now || !former || !goal) return undefined
  const [start, end] = goal.map((one, i) => {
    const [way, gone] = [sub(one, former[i]), sub(now[i], former[i])]
    const length = distance(one, former[i])
    // They may have taken it farther in another direction.
    return length > NEAR && Math.abs(dot(gone, way) / length - length) < NEAR ? one : former[i]
  })
  return [start, end]
}

/** Where on a line a point is, from 0 to 1; nothing beside it. */
export function placeOn([a, b]: Ends, point: Point): number | undefined {
  const length = distance(a, b)
  if (length < NEAR) return undefined
  const at = dot(sub(point, a), sub(b, a)) / length ** 2
  return at * length > -NEAR && (at - 1) * length < NEAR && isAt(lerp(a, b, at), point) ? at : undefined
}

/** What two people have pushed together from both sides is gone. */
export function dropPoints(transaction: PendingChanges): void {
  for (const object of [...transaction.updateItems.values(), ...transaction.createItems.values()]) {
    const ends = isJoinedLine(object) ? endsOf(object.attrs) : undefined
    if (ends && isAt(...ends)) transaction.destroyEntity(object)
  }
}
