import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { directionAngle, sweepBetween } from '../base/angle.ts'
import { arcBetween, arcCenter, isInArcRange, onOneCircle, turnAlong } from '../arc/arcMath.ts'
import { circleMeetsCircle, lineMeetsCircle } from '../intersect/carriers.ts'
import { meet, type Piece, type Round, type Straight } from '../intersect/meet.ts'
import { crossAlong } from '../line/lineMath.ts'
import type { ArcRecord, Point } from '../base/types.ts'
import {
  along,
  cross,
  distance,
  dot,
  leftNormal,
  length,
  negate,
  pointTowards,
  samePoint,
  side,
  sub,
  unit,
} from '../base/vec.ts'

/** The settings with which two curves are joined. */
export interface CornerOptions {
  /** A fillet unless a chamfer is asked for, by two distances or by a distance and an angle. */
  method?: 'fillet' | 'distance' | 'angle'
  firstChamferDistance?: number
  secondChamferDistance?: number
  firstChamferAngleDistance?: number
  /** Radians, from the first line. */
  firstChamferAngle?: number
  /** Whether the curves are cut or extended to the corner; they are unless this is false. */
  trim?: boolean
}

/** What is left of a line; without a start or an end it is endless there. */
export interface LineShape {
  start?: Point
  end?: Point
  v: Point
}

export type Shape = LineShape | ArcRecord

export interface Corner {
  /** The fillet arc or the chamfer line; a sharp corner has none. */
  joint?: Shape
  /** Where the curves are cut. */
  cuts: [Point, Point]
  /** What becomes of the curves; nothing for a whole circle, which stays as it is. */
  first?: Shape
  second?: Shape
}

export type NoCorner = 'noCorner' | 'collinear' | 'noRadiusFits' | 'nothingLeft'

export interface Pick {
  piece: Piece
  pos: Point
}

const isRound = (piece: Piece): piece is Round => 'circle' in piece
const centerOf = ({ circle }: Round): Point => ({ x: circle.cx, y: circle.cy })

/**
 * Joins two curves where they were picked: by an arc that touches both, by a chamfer, which only lines have, or with
 * nothing in between by a sharp corner.
 */
export function joinAt(first: Pick, second: Pick, radius: number, options?: CornerOptions | null): Corner | NoCorner {
  if (!isRound(first.piece) && !isRound(second.piece)) {
    if (areOneLine(first.piece, second.piece)) return 'collinear'
    if (options?.method === 'distance' || options?.method === 'angle') return chamfer(first, second, options)
  }
  if (radius <= DEFAULT_TOL) return sharpCorner(first, second)
  return areOneCircle(first.piece, second.piece) ? 'noRadiusFits' : fillet(first, second, radius)
}

/** Room for the rounding errors of curves that lie apart, far from the origin. */
const APART = 10 * DEFAULT_TOL

const areOneLine = (p: Straight, q: Straight) =>
  Math.abs(cross(p.v, q.v)) <= DEFAULT_TOL * length(p.v) * length(q.v) &&
  Math.abs(cross(p.v, sub(q.a, p.a))) <= APART * length(p.v)

const areOneCircle = (p: Piece, q: Piece) => isRound(p) && isRound(q) && onOneCircle(p.circle, q.circle, APART)

/** Of several places the one that leaves both picks, else the one nearest to them. */
function fillet(first: Pick, second: Pick, radius: number): Corner | NoCorner {
  let best: Corner | NoCorner = 'noRadiusFits'
  let lowest = Infinity
  for (const center of filletCenters(first, second, radius)) {
    const t1 = touchPoint(first.piece, center)
    const t2 = touchPoint(second.piece, center)
    const joint: ArcRecord = { start: t1, end: t2, radius, isLargeArc: false, isSweep: side(center, t1, t2) < 0 }
    const corner = cornerAt(first, second, t1, t2, joint)
    const misfit = distance(t1, first.pos) + distance(t2, second.pos) + (keepsPicks(corner, first, second) ? 0 : 1e12)
    if (misfit < lowest) {
      best = corner
      lowest = misfit
    }
  }
  return best
}

function keepsPicks(corner: Corner | NoCorner, first: Pick, second: Pick): boolean {
  return typeof corner !== 'string' && isKept(corner.first, first.pos) && isKept(corner.second, second.pos)
}

function isKept(shape: Shape | undefined, pos: Point): boolean {
  if (!shape) return true
  if ('radius' in shape) return isInArcRange(shape, pos)
  const { start, end, v } = shape
  return (!start || dot(v, sub(pos, start)) >= 0) && (!end || dot(v, sub(pos, end)) <= 0)
}

function chamfer(first: Pick, second: Pick, options: CornerOptions): Corner | NoCorner {
  const corner = nearestCrossing(first, second)
  if (!corner) return 'noCorner'
  const [u, w] = [first, second].map(({ piece, pos }) => {
    const v = unit((piece as Straight).v)
    return dot(v, sub(pos, corner)) < 0 ? negate(v) : v
  })
  const [d1, d2] = chamferDistances(Math.atan2(Math.abs(cross(u, w)), dot(u, w)), options)
  if (!(d2 >= 0)) return 'noCorner'
  const t1 = along(corner, u, d1)
  const t2 = along(corner, w, d2)
  if (samePoint(t1, t2)) return sharpCorner(first, second)
  return cornerAt(first, second, t1, t2, { start: t1, end: t2, v: sub(t2, t1) }, corner)
}

function chamferDistances(cornerAngle: number, options: CornerOptions): [number, number] {
  if (options.method !== 'angle') return [options.firstChamferDistance ?? 0, options.secondChamferDistance ?? 0]
  const { firstChamferAngleDistance: d = 0, firstChamferAngle: angle = 0 } = options
  // The corner and the chamfer's two ends form a triangle.
  return [d, (d * Math.sin(angle)) / Math.sin(cornerAngle + angle)]
}

function sharpCorner(first: Pick, second: Pick): Corner | NoCorner {
  const corner = nearestCrossing(first, second)
  return corner ? cornerAt(first, second, corner, corner, undefined, corner) : 'noCorner'
}

function nearestCrossing(first: Pick, second: Pick): Point | undefined {
  return nearestTo(
    meet(first.piece, second.piece, { extended: true }),
    (p) => distance(p, first.pos) + distance(p, second.pos),
  )
}

function nearestTo(points: readonly Point[], measure: (p: Point) => number): Point | undefined {
  return points.reduce<Point | undefined>((best, p) => (best && measure(best) <= measure(p) ? best : p), undefined)
}

/**
 * The fillet lies on that side of each curve on which the other one was picked, so its centre is where both curves,
 * moved there by the radius, cross; of several places the one nearest to the picks.
 */
function filletCenters(first: Pick, second: Pick, radius: number): Point[] {
  return movedTowards(first.piece, second.pos, radius).flatMap((p) =>
    movedTowards(second.piece, first.pos, radius).flatMap((q) => carriersCross(p, q)),
  )
}

/** Towards both sides when the position lies on the curve itself. */
function movedTowards(piece: Piece, pos: Point, d: number): Piece[] {
  if (isRound(piece)) {
    const { circle } = piece
    const away = distance(centerOf(piece), pos) - circle.radius
    const radii = []
    if (away >= -DEFAULT_TOL) radii.push(circle.radius + d)
    if (away <= DEFAULT_TOL && circle.radius > d) radii.push(circle.radius - d)
    return radii.map((radius) => ({ circle: { ...circle, radius } }))
  }
  const normal = leftNormal(unit(piece.v))
  const away = dot(normal, sub(pos, piece.a))
  const sides = Math.abs(away) <= DEFAULT_TOL ? [1, -1] : [Math.sign(away)]
  return sides.map((s) => ({ ...piece, a: along(piece.a, normal, s * d) }))
}

function carriersCross(p: Piece, q: Piece): Point[] {
  if (isRound(p)) return isRound(q) ? circleMeetsCircle(p.circle, q.circle, DEFAULT_TOL) : carriersCross(q, p)
  if (isRound(q)) return lineMeetsCircle(p.a, p.v, q.circle, DEFAULT_TOL).map((t) => along(p.a, p.v, t))
  const hit = crossAlong(p.a, p.v, q.a, q.v)
  return hit ? [along(p.a, p.v, hit.t)] : []
}

function touchPoint(piece: Piece, center: Point): Point {
  if (isRound(piece)) return pointTowards(centerOf(piece), center, piece.circle.radius)
  const { a, v } = piece
  return along(a, v, dot(v, sub(center, a)) / dot(v, v))
}

/**
 * Cuts both curves at the ends of the joint. A fillet leaves each curve in its own direction, so what lies behind stays;
 * at another corner the picked sides do.
 */
function cornerAt(first: Pick, second: Pick, t1: Point, t2: Point, joint?: Shape, corner?: Point): Corner | NoCorner {
  const k1 = keep(first, t1, t2, corner)
  const k2 = keep(second, t2, t1, corner)
  return k1 && k2 ? { joint, cuts: [t1, t2], first: k1.shape, second: k2.shape } : 'nothingLeft'
}

/** Nothing when the cut leaves nothing; no shape for a whole circle. */
function keep({ piece, pos }: Pick, at: Point, other: Point, corner?: Point): { shape?: Shape } | undefined {
  let shape: Shape | undefined
  if (!isRound(piece)) {
    const away = corner ? sub(pos, corner) : sub(at, other)
    // A half circle leaves the line in neither direction, so the pick decides.
    const isClear = Math.abs(dot(piece.v, away)) > 1e-9 * length(piece.v) * length(away)
    shape = keepLine(piece, at, dot(piece.v, isClear ? away : sub(pos, at)) > 0)
  } else {
    if (!piece.arc) return {}
    const ahead = corner ? isPickAhead(piece.arc, corner, pos) : dot(forwardTangent(piece.arc, at), sub(other, at)) < 0
    shape = keepArc(piece.arc, at, ahead)
  }
  return shape && { shape }
}

function keepLine({ a, b, v, from, to }: Straight, at: Point, ahead: boolean): LineShape | undefined {
  const t = dot(v, sub(at, a)) / dot(v, v)
  if (ahead ? t >= to : t <= from) return undefined
  return ahead ? { start: at, end: b, v } : { start: from === 0 ? a : undefined, end: at, v }
}

/** A cut beyond the end that would stay leaves nothing; beyond the other end it extends the arc. */
function keepArc(arc: ArcRecord, at: Point, ahead: boolean): ArcRecord | undefined {
  if (samePoint(at, ahead ? arc.end : arc.start)) return undefined
  if (!isInArcRange(arc, at) && isBeyondEnd(arc, at) === ahead) return undefined
  const center = arcCenter(arc)
  return ahead ? arcBetween(center, at, arc.end, arc.isSweep) : arcBetween(center, arc.start, at, arc.isSweep)
}

function isPickAhead(arc: ArcRecord, corner: Point, pos: Point): boolean {
  if (!isInArcRange(arc, corner)) return !isBeyondEnd(arc, corner)
  if (samePoint(corner, arc.end)) return false
  return turnAlong(arc, pos) > turnAlong(arc, corner)
}

/** Whether a point of the circle that is off the arc lies nearer to its end than to its start. */
function isBeyondEnd(arc: ArcRecord, p: Point): boolean {
  const center = arcCenter(arc)
  const [start, end, at] = [arc.start, arc.end, p].map((q) => directionAngle(center, q))
  return sweepBetween(end, at, arc.isSweep) < sweepBetween(at, start, arc.isSweep)
}

function forwardTangent(arc: ArcRecord, p: Point): Point {
  const left = leftNormal(sub(p, arcCenter(arc)))
  return arc.isSweep ? negate(left) : left
}
