/*
 * Turns a curve into a length and a function that gives the point and heading after a distance.
 * Circles are solved by angle, ellipses, their arcs and splines by sampling a parameter, and other
 * curves as a chain of polyline items. walkAlong wraps the result of walkWithin and settles what
 * happens beyond the length. With `negative` the same curve is walked the other way.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { directionAngle, TWO_PI } from '#geometry/base/angle.ts'
import { arcAngles, arcEllipse } from '#geometry/ellipse/ellipseArcMath.ts'
import { eccentricAngle, ellipsePoint } from '#geometry/ellipse/ellipseMath.ts'
import { reverseItems } from '#geometry/polyline/items.ts'
import { arcShape, itemDirection, itemLength, itemPointAt } from '#geometry/polyline/segments.ts'
import type { EllipseArcRecord, EllipseRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, polar, rotateVector } from '#geometry/base/vec.ts'
import type { DbCurve } from '../base/curve.ts'
import type { DbSpline } from '../spline/spline.ts'
import { isDbPolyline } from '../polyline/polyline.ts'

export interface Step {
  point: Point
  /** Where one is heading. */
  angle: number
}

/** A curve as it is walked from one end to the other. */
export interface Walk {
  length: number
  at(way: number): Step
}

/** Circles and ellipses are walked counter-clockwise from `base`, everything else from its start. */
export function walkAlong(path: DbCurve, base: Point, negative = false): Walk {
  const walk = walkWithin(path, base, negative)
  const { length } = walk
  const isClosed = path.closed()
  return {
    length,
    at(way) {
      // Brings a distance into one lap: at length 100, -10 becomes 90 and 230 becomes 30. The
      // second remainder is needed because % keeps the sign, and a length of 0 would give NaN.
      if (isClosed && length) return walk.at(((way % length) + length) % length)
      if (way <= length) return walk.at(way)
      // Past the end it goes straight on.
      const end = walk.at(length)
      return { ...end, point: polar(end.point, way - length, end.angle) }
    },
  }
}

function walkWithin(path: DbCurve, base: Point, negative: boolean): Walk {
  const ellipse = path.attrs as unknown as EllipseRecord & EllipseArcRecord
  switch (path.typeName) {
    case ObjectNameEnum.Circle: {
      const center = path.center() as Point
      const { radius } = path.attrs as unknown as { radius: number }
      // Only the direction of `base` from the centre counts, so it need not lie on the circle.
      const start = directionAngle(center, base)
      const turn = negative ? -1 : 1
      const at = (way: number): Step => {
        // At radius 10 a way of 5π is a quarter turn. The heading is at a right angle to the
        // radius, on the side the walk turns to.
        const angle = start + (turn * way) / radius
        return { point: polar(center, radius, angle), angle: angle + (turn * Math.PI) / 2 }
      }
      return { length: path.getLength(), at }
    }
    case ObjectNameEnum.Ellipse: {
      // Equal steps of the parameter are not equal distances on an ellipse, so one full turn is
      // sampled.
      const start = eccentricAngle(ellipse, base)
      return sampled((u) => ellipsePoint(ellipse, u), start, start + (negative ? -TWO_PI : TWO_PI))
    }
    case ObjectNameEnum.EllipseArc: {
      const whole = arcEllipse(ellipse)
      const [from, to] = arcAngles(ellipse, whole)
      return sampled((u) => ellipsePoint(whole, u), ...((negative ? [to, from] : [from, to]) as [number, number]))
    }
    case ObjectNameEnum.Spline: {
      const { nurbsCurve } = (path as unknown as DbSpline).toGeo()
      const at = (u: number): Point => {
        const [x, y] = nurbsCurve.pointAt(u)
        return { x, y }
      }
      const { start, end } = nurbsCurve
      return negative ? sampled(at, end, start) : sampled(at, start, end)
    }
  }
  const all = [path.toPolylineItem() as PolylineItem | PolylineItem[]].flat()
  return alongItems(negative ? reverseItems(all) : all)
}

function alongItems(all: readonly PolylineItem[]): Walk {
  // Items without length would make the fraction below divide by 0.
  const items = all.filter((item) => itemLength(item) > 0)
  const ends: number[] = []
  // Lengths 10, 5 and 20 give the ends 10, 15 and 35.
  for (const item of items) ends.push((ends.at(-1) ?? 0) + itemLength(item))
  const at = (way: number): Step => {
    // At a corner one already heads for the next one.
    const found = ends.findIndex((end) => way < end - 1e-9)
    // At the very end nothing is found, and the last item answers with fraction 1.
    const index = found < 0 ? items.length - 1 : found
    const item = items[index]
    // Way 12 in an item of length 5 that ends at 15 gives 1 - 3 / 5 = 0.4.
    const fraction = 1 - (ends[index] - way) / itemLength(item)
    // A line keeps its direction; on an arc the heading turns with the part of the sweep already
    // covered.
    const heading = rotateVector(itemDirection(item, false), item.type === 'arc' ? arcShape(item).sweep * fraction : 0)
    return { point: itemPointAt(item, fraction), angle: Math.atan2(heading.y, heading.x) }
  }
  return { length: ends.at(-1) ?? 0, at }
}

const SAMPLES = 2000

/** A curve that is known by a parameter only. */
function sampled(pointAt: (u: number) => Point, from: number, to: number): Walk {
  // Negative when the curve is walked backwards, which the clamping below has to allow for.
  const step = (to - from) / SAMPLES
  const ways = [0]
  let last = pointAt(from)
  for (let i = 1; i <= SAMPLES; i++) {
    const next = pointAt(from + i * step)
    ways.push(ways[i - 1] + distance(last, next))
    last = next
  }
  const length = ways[SAMPLES]
  const at = (way: number): Step => {
    // The entry at 0 is passed over, so there is a sample before the found one even for way 0.
    const found = ways.findIndex((reached, i) => i > 0 && reached >= way)
    const index = found < 0 ? SAMPLES : Math.max(1, found)
    const [before, after] = [ways[index - 1], ways[index]]
    // Between samples at 4 and 4.5, way 4.2 lies 0.4 of a step on. Samples at the same distance
    // would divide by 0 and take the earlier one.
    const u = from + (index - 1 + (after > before ? (way - before) / (after - before) : 0)) * step
    // The heading is taken from half a step on either side; at the ends this must not leave the
    // parameter range.
    const clamped = (v: number) => (step > 0 ? Math.min(Math.max(v, from), to) : Math.max(Math.min(v, from), to))
    return { point: pointAt(u), angle: directionAngle(pointAt(clamped(u - step / 2)), pointAt(clamped(u + step / 2))) }
  }
  return { length, at }
}

/**
 * By how much the way from one end to the other turned. Polylines that begin with arcs of opposite directions count as
 * turned over.
 */
export function getNewPathEntityAngle(oldPath: DbCurve, newPath: DbCurve, negative = false): number {
  const chord = (path: DbCurve) => {
    const walk = walkAlong(path, path.getEndPoints()[0] ?? { x: 0, y: 0 }, negative)
    return directionAngle(walk.at(0).point, walk.at(walk.length).point)
  }
  // The item the walk begins with, which is the last one when walking backwards.
  const [first, second] = [oldPath, newPath].map((path) => {
    const items = isDbPolyline(path) ? (path.toPolylineItem() as PolylineItem[]) : []
    return negative ? items.at(-1) : items[0]
  })
  const isTurnedOver = first?.type === 'arc' && second?.type === 'arc' && first.isSweep !== second.isSweep
  return chord(newPath) - chord(oldPath) - (isTurnedOver ? Math.PI : 0)
}
