/*
 * Decides which selected curves can become one and describes the result without touching the
 * drawing. When the joinable ones are all of one kind, they are first tried as pieces of a single
 * line, circle or ellipse. If that yields nothing, open curves are chained end to end into
 * polylines. Whatever fits nowhere is handed back as left over, so the input is divided between
 * the first two lists of the result. The caller does the deleting and creating.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { lineRecord } from '#database/entities/line/edit.ts'
import { directionAngle, sweepBetween, TWO_PI } from '#geometry/base/angle.ts'
import { arcBetween, arcCircle, onOneCircle } from '#geometry/arc/arcMath.ts'
import { arcAngles, arcEllipse, ellipseArcBetween } from '#geometry/ellipse/ellipseArcMath.ts'
import { areCollinear } from '#geometry/line/lineMath.ts'
import { copyItems, isClosed } from '#geometry/polyline/items.ts'
import type { ArcRecord, CircleRecord, EllipseArcRecord, EllipseRecord, Point } from '#geometry/base/types.ts'
import { distance, distanceSquared, dot, midPoint, samePoint, sub } from '#geometry/base/vec.ts'
import { Candidates, candidateOf, parseEntitiesAndSetPolylineItems } from './chain.ts'
import { type Span, uniteSpans } from './spans.ts'

export interface NewRecord {
  type: string
  attrs: object
  /** Gives the new entity its look, and its place in groups. */
  source: DbEntity
}

export type Joined = [left: DbEntity[], consumed: DbEntity[], created: NewRecord[]]

/**
 * Undefined means that the entities do not share one carrier; mergeEntities then goes on to
 * chains.
 */
type Join = (entities: DbEntity[]) => Omit<NewRecord, 'source'> | undefined

/** Many of one kind that lie on one line, circle or ellipse. */
const joins: Readonly<Record<string, Join>> = {
  // Gaps are bridged: (0,0)-(10,0) and (30,0)-(20,0) give (0,0)-(30,0). The longest line serves as
  // the reference, since a short one fixes a direction less exactly.
  [ObjectNameEnum.Line](entities) {
    const lines = entities.map(({ attrs: { x1, y1, x2, y2 } }) => ({ p1: { x: x1, y: y1 }, p2: { x: x2, y: y2 } }))
    const size = (line: { p1: Point; p2: Point }) => distanceSquared(line.p1, line.p2)
    const longest = lines.reduce((a, b) => (size(b) > size(a) ? b : a))
    if (!lines.every((line) => areCollinear(longest, line))) return undefined
    const [a, b] = extremesAlong(
      longest,
      lines.flatMap(({ p1, p2 }) => [p1, p2]),
    )
    // From left to right, or down.
    const isForward = numberEqual(a.x, b.x) ? a.y > b.y : a.x < b.x
    return { type: ObjectNameEnum.Line, attrs: isForward ? lineRecord(a, b) : lineRecord(b, a) }
  },

  [ObjectNameEnum.Arc](entities) {
    const arcs = entities.map(({ attrs }) => attrs as unknown as ArcRecord)
    const circle = circleThrough(arcs[0])
    if (!arcs.every((arc) => onOneCircle(circle, circleThrough(arc)))) return undefined
    const { cx, cy, radius } = circle
    const center = { x: cx, y: cy }
    // Angles are compared here, so the tolerance, a length, is divided by the radius. The larger
    // the circle, the smaller the angle that spans the same gap.
    const span = uniteSpans(
      arcs.map((arc) => spanOf(arc, directionAngle(center, arc.start), directionAngle(center, arc.end))),
      DEFAULT_TOL / radius,
    )
    if (span === 'whole') return { type: ObjectNameEnum.Circle, attrs: { cx, cy, radius } }
    // A span runs counter-clockwise, yet the arc is written from its end back to its beginning
    // with the sweep flag set. This undoes the swap in spanOf, which reads such an arc from its
    // end.
    return { type: ObjectNameEnum.Arc, attrs: { ...arcBetween(center, span.to.point, span.from.point, true), radius } }
  },

  [ObjectNameEnum.EllipseArc](entities) {
    const arcs = entities.map(({ attrs }) => attrs as unknown as EllipseArcRecord)
    const ellipse = arcEllipse(arcs[0])
    if (!arcs.every((arc) => isOneEllipse(ellipse, arcEllipse(arc)))) return undefined
    // The smaller radius gives the larger angle for one length, hence the more generous slack of
    // the two.
    const span = uniteSpans(
      arcs.map((arc) => spanOf(arc, ...arcAngles(arc, ellipse))),
      DEFAULT_TOL / Math.min(ellipse.rx, ellipse.ry),
    )
    if (span === 'whole') return { type: ObjectNameEnum.Ellipse, attrs: ellipse }
    return { type: ObjectNameEnum.EllipseArc, attrs: ellipseArcBetween(ellipse, span.to.point, span.from.point, true) }
  },
}

/** The ends of half a circle are rounded; the root of that error would push its centre off the chord. */
function circleThrough(arc: ArcRecord): CircleRecord {
  const { start, end, radius } = arc
  // Rounding grows with the size of the coordinates, and so does this limit: for a start at (1000,
  // 0) and radius 24 it is 8 * 2^-52 * 1024, about 1.8e-12. A chord that close to the diameter has
  // its midpoint as centre.
  const noise = 8 * Number.EPSILON * (Math.max(Math.abs(start.x), Math.abs(start.y)) + radius)
  if (Math.abs(2 * radius - distance(start, end)) > noise) return arcCircle(arc)
  const { x: cx, y: cy } = midPoint(start, end)
  return { cx, cy, radius }
}

function spanOf({ start, end, isSweep }: ArcRecord | EllipseArcRecord, from: number, to: number): Span {
  const marks = [
    { point: start, at: from },
    { point: end, at: to },
  ]
  // With isSweep set, a start at 90° and an end at 0° become a span from 0° to 90°.
  const [first, last] = isSweep ? marks.reverse() : marks
  // Between its ends as they are seen from the centre, so that arcs that share them leave no gap.
  return { from: first, to: last, sweep: sweepBetween(first.at, last.at) || TWO_PI }
}

const isOneEllipse = (a: EllipseRecord, b: EllipseRecord): boolean =>
  samePoint({ x: a.cx, y: a.cy }, { x: b.cx, y: b.cy }) &&
  numberEqual(a.rx, b.rx) &&
  numberEqual(a.ry, b.ry) &&
  numberEqual(a.angle ?? 0, b.angle ?? 0)

/** The outermost of the points in both directions of a line. */
export function extremesAlong({ p1, p2 }: { p1: Point; p2: Point }, points: readonly Point[]): [Point, Point] {
  // The direction is not normalised, as the products are merely compared. Along (0,0)-(10,0) the
  // point (-5,0) scores -50 and (20,0) scores 200, so they come out as first and second.
  const along = sub(p2, p1)
  const at = (p: Point) => dot(sub(p, p1), along)
  return [points.reduce((a, b) => (at(b) < at(a) ? b : a)), points.reduce((a, b) => (at(b) > at(a) ? b : a))]
}

/** Every run of curves that meet end to end becomes one polyline. */
function joinChains(entities: readonly DbEntity[]): Joined {
  const left: DbEntity[] = []
  const consumed: DbEntity[] = []
  const created: NewRecord[] = []
  // The filter also sorts: what has no items or is closed already has no free end, and goes
  // straight to the leftovers.
  const list = entities.map(candidateOf).filter(({ entity, items }) => {
    const isOpen = items.length > 0 && !isClosed(items) && !entity.attrs.closed
    if (!isOpen) left.push(entity)
    return isOpen
  })
  const candidates = new Candidates(list)
  for (const first of candidates) {
    candidates.take(first)
    const { entity: source, items } = first
    // The walk gets a copy, because the same array afterwards becomes the new polyline's data and
    // the source must keep its own.
    const dataArray = copyItems(items)
    const [taken] = parseEntitiesAndSetPolylineItems(dataArray, candidates)
    // A curve without a partner stays as it is instead of turning into a polyline of one piece.
    if (!taken.length) {
      left.push(source)
      continue
    }
    consumed.push(source, ...taken.map(({ entity }) => entity))
    created.push({ type: ObjectNameEnum.PolylinePlus, attrs: { dataArray, closed: isClosed(dataArray) }, source })
  }
  return [left, consumed, created]
}

const chained = [ObjectNameEnum.Polyline, ObjectNameEnum.PolylinePlus, ObjectNameEnum.Line, ObjectNameEnum.Arc]

/** Turns curves that belong together into fewer: polylines, and what lies on one line, circle or ellipse. */
export function mergeEntities(entities: readonly DbEntity[]): Joined {
  const ofType = (type: string) => entities.filter(({ typeName }) => typeName === type)
  // Grouped by kind in the order of the list above, not in the order of selection.
  const links = chained.flatMap(ofType)
  const joinable = [...links, ...ofType(ObjectNameEnum.EllipseArc)]
  const known = new Set(joinable)
  const others = entities.filter((entity) => !known.has(entity))
  const [first] = joinable
  // The length is checked first, so an empty selection never reads the type of a missing first
  // entity. Polylines pass this test but have no entry in joins, and go on to the chains.
  const ofOneKind = joinable.length > 1 && joinable.every(({ typeName }) => typeName === first.typeName)
  const record = ofOneKind ? joins[first.typeName]?.(joinable) : undefined
  if (record) return [others, joinable, [{ ...record, source: first }]]
  const [left, consumed, created] = joinChains(links)
  return [[...others, ...ofType(ObjectNameEnum.EllipseArc), ...left], consumed, created]
}
