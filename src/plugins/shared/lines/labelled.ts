import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, cross, dot, mul, samePoint, sub } from '#geometry/base/vec.ts'
import {
  type Axis,
  type End,
  endPoint,
  isArc,
  offsetFrom,
  pointOn,
  positionOn,
  SAME_WAY,
  travelAt,
} from '../joints/axis.ts'
import { JOINT, type NearbyLines } from '../joints/nearby.ts'
import { type ConnectionLine, type Device, isConnectionLine } from './contacts.ts'

/** Where a line runs, and ran before this step. */
type Lying = Pick<ConnectionLine, 'axis' | 'formerAxis'>

/** What tells of a line, as a device does or any other entity. */
export interface Telling {
  readonly entity: DbEntity
  readonly drawing: DbDrawing
  readonly parentId: string | undefined
  readonly position: Point
  /** The line that it names. */
  readonly lineIds: readonly string[]
  /** How near a line has to be that it takes when it names none. */
  readonly reach: number
  standsOn(line: ConnectionLine): boolean
}

/** Not beyond its ends. */
function isBeside(axis: Axis, place: Point): boolean {
  const at = positionOn(axis, place)
  return at > -1e-6 && at < 1 + 1e-6
}

/** What goes on as the line at a place of its curve: what was cut from it or took it in, or the next piece of its run. */
function runsOnAt(line: ConnectionLine, place: Point, { entity }: Telling, lines: NearbyLines<ConnectionLine>) {
  const way = travelAt(line.axis, place)
  return lines.around(place, JOINT, line.parentId).find((other) => {
    if (other === line || other.typeName !== line.typeName || !other.isMyDevice(entity)) return false
    const isInLine = Math.abs(cross(way, travelAt(other.axis, place))) <= SAME_WAY
    if (!isInLine || other.axis.getNearest(place).minDist > JOINT) return false
    return line.canBreakWithOtherLineModel(other, place) || line.isAlike('end', other, 'start')
  })
}

/**
 * The line of which something tells: the one that it names, however far it was moved aside. Where that one ends before it
 * and its run goes on, the piece beside which it stands. What names none belongs to the nearest.
 */
export function lineOfLabel(label: Telling, lines: NearbyLines<ConnectionLine>): ConnectionLine | undefined {
  const { position, reach } = label
  const named = label.lineIds.map((id) => label.drawing.getObject(id) as DbObject | undefined).find(isConnectionLine)
  if (!named) {
    const away = ({ axis }: ConnectionLine) => axis.getNearest(position).minDist
    const near = lines.around(position, reach, label.parentId).filter((line) => isBeside(line.axis, position))
    return near
      .filter((line) => line.isMyDevice(label.entity) && away(line) <= reach && label.standsOn(line))
      .sort((a, b) => away(a) - away(b))[0]
  }
  const { axis } = named
  const at = positionOn(axis, position)
  const isHere = isBeside(axis, position)
  const isThere = !named.isDestroyed()
  if (isThere && isHere) return named
  const places = [pointOn(axis, at), ...(isThere || isHere ? [] : [at < 0 ? axis.start : axis.end])]
  const next = places.map((place) => runsOnAt(named, place, label, lines)).find((line) => line !== undefined)
  return next ?? (isThere ? named : undefined)
}

/** The ends of a line that it didn't have before: there another one may run now. */
export function newEnds(former: Axis | undefined, axis: Axis): End[] {
  const isKept = (point: Point) =>
    former && (samePoint(former.start, point, JOINT) || samePoint(former.end, point, JOINT))
  return (['start', 'end'] as const).filter((end) => !isKept(endPoint(axis, end)))
}

/**
 * How far something that stands at a place of its line, and reaches from one to another, has to go so that it doesn't reach
 * beyond the ends. What is longer than the line keeps clear of the end that is new, as far as it still stands beside the line.
 */
export function wayBack(
  [low, high]: readonly [number, number],
  at: number,
  length: number,
  ends: readonly End[],
): number {
  if (high - low <= length) return low < 0 ? -low : high > length ? length - high : 0
  const clear = ends.length !== 1 ? 0 : ends[0] === 'start' ? Math.max(0, -low) : Math.min(0, length - high)
  return Math.min(length, Math.max(0, at + clear)) - at
}

/** The corners of what is written beside a line, which are its own: its upright box is longer at a slant. */
type Outline = readonly Point[]

/** How far something has to go along its line so that it doesn't reach beyond the ends of that. */
export function wayWithin(place: Point, outline: Outline, { axis, formerAxis }: Lying): Point | undefined {
  if (isArc(axis)) return undefined
  const [way, length] = [travelAt(axis, axis.start), axis.getLength()]
  const by = wayBack(
    reachAlong(place, outline, axis),
    dot(sub(place, axis.start), way),
    length,
    newEnds(formerAxis, axis),
  )
  return Math.abs(by) < JOINT ? undefined : mul(way, by)
}
/** From where to where something reaches along its line, from the start of that. */
function reachAlong(place: Point, outline: Outline, axis: Axis): [low: number, high: number] {
  const way = travelAt(axis, axis.start)
  const places = [place, ...outline].map((point) => dot(sub(point, axis.start), way))
  return [Math.min(...places), Math.max(...places)]
}
/** Answers whether it had to move. */
export function keepWithin(label: Device, line: Lying): boolean {
  const by = wayWithin(label.position, label.polygonBorder(), line)
  if (by) label.translate?.(by)
  return by !== undefined
}

/** Whether something stood beside its line before this step, and that has drawn back from it since. */
export function isLeftBehind(former: Point, now: Point, line: ConnectionLine): boolean {
  return isBeside(line.formerAxis ?? line.axis, former) && !isBeside(line.axis, now)
}

/** Whether something that is written beside its line reaches beyond an end that was moved alone, and did not before. */
export function isOutgrown(former: Point, now: Point, outline: Outline, { formerAxis, axis }: ConnectionLine): boolean {
  if (!formerAxis || isArc(formerAxis) || isArc(axis)) return false
  const moved = newEnds(formerAxis, axis)
  if (moved.length !== 1) return false
  const isBeyond = (place: Point, about: Outline, line: Axis) => {
    const [low, high] = reachAlong(place, about, line)
    return moved[0] === 'start' ? low < -JOINT : high > line.getLength() + JOINT
  }
  const before = outline.map((corner) => add(corner, sub(former, now)))
  return isBeyond(now, outline, axis) && !isBeyond(former, before, formerAxis)
}

/** Whether something that was moved together with its line stands farther from it now, or nearer: a stretch pulls some ends alone. */
export function isTornAside(former: Point, now: Point, { formerAxis, axis }: ConnectionLine): boolean {
  if (!formerAxis) return false
  const [before, after] = [offsetFrom(formerAxis, former), offsetFrom(axis, now)].map(Math.abs)
  // Scaled with its line it stands as much nearer or farther as that is shorter or longer.
  const scaled = (before * axis.getLength()) / formerAxis.getLength()
  return Math.abs(before - after) > JOINT && Math.abs(scaled - after) > JOINT
}
