import { pickCurve } from '#commands/dimension/pickCurve.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { cross, distance, pointTowards, samePoint, sub } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import {
  type Axis,
  between,
  carrierCrossings,
  isArc,
  parallel,
  positionOn,
  reversed,
  travelAt,
} from '#plugins/shared/joints/axis.ts'

/** What wells and gullies stand along: a line, an arc, or the pieces of a polyline. */
export interface Way {
  pieces: readonly Axis[]
  /** The piece under the pointer. */
  piece: Axis
}

const axisOf = (item: PolylineItem): Axis =>
  item.type === 'arc'
    ? new GeoArc(item.startPoint, item.endPoint, item.radius, item.isLargeArc, item.isSweep)
    : new GeoLine(item.startPoint, item.endPoint)

const nearest = (pieces: readonly Axis[], point: Point): Axis =>
  pieces.reduce((best, piece) => (piece.getNearest(point).minDist < best.getNearest(point).minDist ? piece : best))

/** Also a face of a wall, and what lies in blocks and references. */
export function wayUnder(view: ViewHost, point: Point): Way | undefined {
  const picked = pickCurve(view, point, [ObjectNameEnum.Line, ObjectNameEnum.Arc])
  if (!picked) return undefined
  const { entity, curve } = picked
  const items = [entity.toPolylineItem?.() ?? []].flat() as PolylineItem[]
  if (items.length > 1) {
    const pieces = items.map(axisOf).filter(({ start, end }) => !samePoint(start, end))
    if (pieces.length) return { pieces, piece: nearest(pieces, point) }
  }
  const piece =
    curve.typeName === ObjectNameEnum.Line
      ? new GeoLine({ x: curve.x1, y: curve.y1 }, { x: curve.x2, y: curve.y2 })
      : GeoArc.toGeo(curve as never)
  return { pieces: [piece], piece }
}

/** To the left of the way. */
const offsetOf = (axis: Axis, foot: Point, point: Point): number => {
  const away = sub(point, foot)
  return cross(travelAt(axis, foot), away)
}

/** A single line goes on beyond its ends, and an arc round its circle, the shorter way. */
function alongOne(piece: Axis, from: Point, to: Point): Axis[] {
  if (!isArc(piece)) {
    const end = footOnLine(
      from,
      { x: from.x + piece.end.x - piece.start.x, y: from.y + piece.end.y - piece.start.y },
      to,
    )
    return samePoint(from, end) ? [] : [new GeoLine(from, end)]
  }
  const center = piece.center()
  const radius = distance(center, from)
  const end = pointTowards(center, to, radius)
  if (samePoint(from, end)) return []
  return [new GeoArc(from, end, radius, false, cross(sub(from, center), sub(end, center)) < 0)]
}

/** The way through a point, at its distance beside the line, to where another point lies beside it. */
export function runAlong({ pieces, piece }: Way, from: Point, to: Point): Axis[] {
  if (pieces.length === 1) return alongOne(piece, from, to)
  const [first, last] = [nearest(pieces, from), nearest(pieces, to)]
  const [i, j] = [pieces.indexOf(first), pieces.indexOf(last)]
  const [start, end] = [first.getNearest(from).snapPos, last.getNearest(to).snapPos]
  if (samePoint(start, end)) return []
  const isBackwards = i > j || (i === j && positionOn(first, start) > positionOn(first, end))
  const [low, high] = isBackwards ? [j, i] : [i, j]
  const [lowAt, highAt] = isBackwards ? [end, start] : [start, end]
  const inOrder = pieces.slice(low, high + 1).map((one, k, all) => {
    const begin = k ? one.start : lowAt
    const stop = k < all.length - 1 ? one.end : highAt
    return samePoint(begin, stop) ? undefined : between(one, begin, stop)
  })
  const run = inOrder.filter((one) => one !== undefined)
  const ordered = isBackwards ? run.toReversed().map(reversed) : run
  if (!ordered.length) return []
  const aside = offsetOf(ordered[0], ordered[0].start, from)
  return Math.abs(aside) < 1e-6 ? ordered : besideRun(ordered, aside)
}

/** Pieces beside a path meet where they would cross. */
function besideRun(run: readonly Axis[], aside: number): Axis[] {
  const moved = run.map((piece) => parallel(piece, aside))
  for (let i = 1; i < moved.length; i++) {
    const [before, next] = [moved[i - 1], moved[i]]
    const corner = run[i].start
    const [joint] = carrierCrossings(before, next).sort((a, b) => distance(a, corner) - distance(b, corner))
    if (!joint) continue
    moved[i - 1] = between(before, before.start, joint)
    moved[i] = between(next, joint, next.end)
  }
  return moved
}
