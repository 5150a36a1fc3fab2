import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import { GeoArc } from '../arc/arc.ts'
import { arcCircle } from '../arc/arcMath.ts'
import { bboxContain, expandBbox, isPointInBbox } from '../base/bboxMath.ts'
import { GeoCircle } from '../arc/circle.ts'
import type { GeoCurve } from '../curve/curve.ts'
import { GeoEllipse } from '../ellipse/ellipse.ts'
import { GeoEllipseArc } from '../ellipse/ellipseArc.ts'
import { arcEllipse } from '../ellipse/ellipseArcMath.ts'
import { isOutsideEllipse } from '../ellipse/ellipseMath.ts'
import { GeoSpline } from '../spline/spline.ts'
import type { Bbox, Point } from '../base/types.ts'
import { distanceSquared, side } from '../base/vec.ts'
import { reversed, type SimpleCurve, simpleCurves, trackOf } from './track.ts'

/** One curve of a closed outline, between the corners that it shares with its neighbours. */
export interface OutlineSide {
  start: Point
  end: Point
  splitgeo: SimpleCurve
}

/**
 * Whether the outline, whose sides may stand in any order, encloses the point: the upward ray from there crosses it an
 * odd number of times. The ray is thought of as a hair to the right of the point, and the point as a hair higher than
 * it is; so no corner and no side lies on either, and neighbours agree about the corner that they share.
 */
export function isInOutline(outline: readonly OutlineSide[], p: Point): boolean {
  let inside = false
  for (const { start, end, splitgeo } of outline) if (isCrossed(start, end, splitgeo, p)) inside = !inside
  return inside
}

function isCrossed(start: Point, end: Point, geo: SimpleCurve, p: Point): boolean {
  if (geo instanceof GeoCircle) return geo.isPointInCircle(p)
  if (geo instanceof GeoEllipse) return geo.isPointInEllipse(p)
  if (geo instanceof GeoSpline) return isChainCrossed([start, ...innerPoints(geo), end], p)
  return isUnder(start, end, p) !== isBeside(start, end, geo, p)
}

const drawn = new WeakMap<GeoSpline, Point[]>()

/** The points that draw a spline, without its ends. */
function innerPoints(spline: GeoSpline): Point[] {
  let points = drawn.get(spline)
  if (!points) drawn.set(spline, (points = spline.getSamplePoints().slice(1, -1)))
  return points
}

function isChainCrossed(points: readonly Point[], p: Point): boolean {
  let crossed = false
  for (let i = 1; i < points.length; i++) if (isUnder(points[i - 1], points[i], p)) crossed = !crossed
  return crossed
}

function isUnder(a: Point, b: Point, p: Point): boolean {
  return a.x > p.x !== b.x > p.x && !isLeft(a, b, p) === a.x < b.x
}

/** Whether the point lies left of the way from `a` to `b`; calculated alike for the way back, so that both agree. */
function isLeft(a: Point, b: Point, p: Point): boolean {
  if (a.x < b.x) return side(a, b, p) >= 0
  if (a.x > b.x) return side(b, a, p) < 0
  return a.y < b.y ? p.x < a.x : p.x >= a.x
}

/** Whether the point lies between an arc and its chord. */
function isBeside(start: Point, end: Point, geo: SimpleCurve, p: Point): boolean {
  if (!(geo instanceof GeoArc || geo instanceof GeoEllipseArc) || isLeft(start, end, p) !== geo.isSweep) return false
  if (geo instanceof GeoEllipseArc) return !isOutsideEllipse(arcEllipse(geo), p)
  const { cx, cy, radius } = arcCircle(geo)
  return distanceSquared({ x: cx, y: cy }, p) < radius * radius
}

/** Curves that follow each other round an outline, whichever way each was drawn, as sides that share their corners. */
export function outlineOf(curves: readonly SimpleCurve[]): OutlineSide[] {
  const ends = curves.map((geo) => {
    const track = trackOf(geo)
    return [track.pointAt(track.from), track.pointAt(track.to)] as const
  })
  const gap = (p: Point, i: number) => Math.min(...ends[i % ends.length].map((e) => distanceSquared(p, e)))
  const sides: OutlineSide[] = []
  curves.forEach((geo, i) => {
    const [a, b] = ends[i]
    const corner = sides.at(-1)?.end
    const isForward = corner ? distanceSquared(corner, a) <= distanceSquared(corner, b) : gap(b, i + 1) <= gap(a, i + 1)
    const [start, end] = isForward ? [a, b] : [b, a]
    sides.push({ start: corner ?? start, end, splitgeo: isForward ? geo : reversed(geo) })
  })
  if (sides.length > 1) sides[sides.length - 1].end = sides[0].start
  return sides
}

/** Whether the start of the test line lies inside the outline that the curves form. */
export const pointInHatchGraph = (curves: readonly SimpleCurve[], testLine: { start: Point }): boolean =>
  isInOutline(outlineOf(curves), testLine.start)

/**
 * Whether the outline of the first curves lies within that of the second; unless `strictly`, parts of both may coincide.
 * Their boxes, when they are known, tell most outlines apart, and with `byBoxes` they decide.
 */
export function isEnclose(
  inner: readonly GeoCurve[],
  outer: readonly GeoCurve[],
  innerBox?: Bbox,
  outerBox?: Bbox,
  strictly = false,
  byBoxes = false,
  tol: number = HATCH_TOL,
): boolean {
  if (innerBox && outerBox) {
    const isInBox = bboxContain(expandBbox(outerBox, tol), innerBox)
    if (byBoxes || !isInBox) return isInBox
  }
  const around = outer.flatMap(simpleCurves)
  const sides = outlineOf(around)
  const isOnOuter = (p: Point) => around.some((other) => other.getNearest(p).minDist <= tol)
  const isWithin = (p: Point) =>
    strictly ? isInOutline(sides, p) && !isOnOuter(p) : isInOutline(sides, p) || isOnOuter(p)
  return inner.flatMap(simpleCurves).every((geo) => stretchMiddles(geo, around).every(isWithin))
}

/** A point of every stretch between the places where the curve meets the others. */
function stretchMiddles(geo: SimpleCurve, others: readonly SimpleCurve[]): Point[] {
  const track = trackOf(geo)
  const { from, to } = track
  const crossings = others.flatMap((other) => geo.intersectWith(other)).map((p) => track.paramOf(p))
  const bounds = [from, ...crossings.filter((t) => t > from && t < to), to].sort((a, b) => a - b)
  return bounds.slice(1).map((t, i) => track.pointAt((bounds[i] + t) / 2))
}

export const ptIsInEnclose = (p: Point, { graph, bbox }: { graph: readonly OutlineSide[]; bbox: Bbox }): boolean =>
  isPointInBbox(bbox, p) && isInOutline(graph, p)
