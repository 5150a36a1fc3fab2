import { dcmp } from '#common/numbers/tolerance.ts'
import { normalizeDegrees, toRadian } from '../base/angle.ts'
import { centerByTangent, circumcenter, isLargeSweep } from './arcMath.ts'
import { direction } from '../line/lineMath.ts'
import type { ArcRecord, Point } from '../base/types.ts'
import {
  add,
  along,
  copyPoint,
  cross,
  distance,
  dot,
  leftNormal,
  midPoint,
  pointTowards,
  rotateAbout,
  samePoint,
  side,
  sub,
} from '../base/vec.ts'

/**
 * Arcs from what a draughtsman picks and types. `reverse` gives the other part of the same circle, run the other way.
 * A whole turn ends where it starts with `isLargeArc` set; it has lost its centre, so a circle is stored instead.
 */

function aboutCenter(start: Point, center: Point, end: Point, isSweep: boolean): ArcRecord {
  const isLargeArc = isLargeSweep(center, start, end, isSweep)
  return { start: copyPoint(start), end, radius: distance(start, center), isLargeArc, isSweep }
}

const wholeTurn = (start: Point, center: Point, isSweep: boolean): ArcRecord => ({
  start: copyPoint(start),
  end: copyPoint(start),
  radius: distance(start, center),
  isLargeArc: true,
  isSweep,
})

/** From the included angle in degrees. */
export function getArcBySEA(start: Point, end: Point, angle: number, reverse = false): ArcRecord {
  const included = normalizeDegrees(angle)
  const radius = distance(start, end) / 2 / Math.sin(toRadian(included) / 2)
  return {
    start: copyPoint(start),
    end: copyPoint(end),
    radius,
    isLargeArc: included > 180 !== reverse,
    isSweep: reverse,
  }
}

/** From the centre and the angle in degrees; nothing for the angle 0. */
export function getArcBySCA(start: Point, center: Point, angle: number, reverse = false): ArcRecord | null {
  if (dcmp(angle) === 0) return null
  if (dcmp(angle % 360) === 0) return wholeTurn(start, center, reverse)
  return aboutCenter(start, center, rotateAbout(center, start, toRadian(angle)), reverse)
}

/** From the centre and a point in the direction of the end. */
export function getArcBySCE(start: Point, center: Point, endPos: Point, reverse = false): ArcRecord {
  const end = pointTowards(center, endPos, distance(start, center))
  const whole = samePoint(endPos, center) || samePoint(end, start)
  return whole ? wholeTurn(start, center, reverse) : aboutCenter(start, center, end, reverse)
}

/** From both ends and a point whose foot on the chord's bisector is the centre. */
export function getArcBySEC(start: Point, end: Point, centerPos: Point, reverse = false): ArcRecord {
  const middle = midPoint(start, end)
  const normal = leftNormal(direction(start, end))
  const center = along(middle, normal, dot(sub(centerPos, middle), normal))
  return aboutCenter(start, center, copyPoint(end), reverse)
}

/** From the centre and the length of the chord; a negative one runs clockwise. */
export function getArcBySCL(start: Point, center: Point, length: number, reverse = false): ArcRecord {
  const half = Math.min(1, Math.max(-1, length / 2 / distance(start, center)))
  return aboutCenter(start, center, rotateAbout(center, start, 2 * Math.asin(half)), reverse)
}

/** From the included angle in degrees, the radius and a point in the direction of the end. */
export function getArcBySAR(start: Point, angle: number, radius: number, towards: Point, reverse = false): ArcRecord {
  const end = pointTowards(start, towards, 2 * radius * Math.sin(toRadian(angle) / 2))
  return { start: copyPoint(start), end, radius, isLargeArc: angle > 180 !== reverse, isSweep: reverse }
}

/** A negative radius asks for the large arc. */
export function getArcBySER(start: Point, end: Point, radius: number, reverse = false): ArcRecord {
  const isLargeArc = reverse !== radius < 0
  return { start: copyPoint(start), end: copyPoint(end), radius: Math.abs(radius), isLargeArc, isSweep: reverse }
}

/** From a point on the tangent at the start; straight on the radius is infinite. */
export function getArcBySED(start: Point, end: Point, towards: Point, reverse = false): ArcRecord {
  const chord = distance(start, end)
  const tangent = direction(start, towards)
  const sine = cross(direction(start, end), tangent)
  const cosine = dot(direction(start, end), tangent)
  return {
    start: copyPoint(start),
    end: copyPoint(end),
    radius: dcmp(sine) === 0 ? Infinity : chord / (2 * Math.abs(sine)),
    isLargeArc: cosine < -1e-12 !== reverse,
    isSweep: sine > 0 !== reverse,
  }
}

/** Through a second point; the radius is not a number when the three lie in a line. */
export function getArcByThreePoint(start: Point, second: Point, end: Point, reverse = false): ArcRecord {
  const center = circumcenter(start, second, end)
  const isSweep = side(start, second, end) < 0
  const arc = aboutCenter(start, center, copyPoint(end), isSweep)
  return reverse ? { ...arc, isLargeArc: !arc.isLargeArc, isSweep: !isSweep } : arc
}

/** From the centre and a point in the direction of the end, which here comes first. */
export function getArcBySSC(start: Point, secondPos: Point, center: Point, reverse = false): ArcRecord {
  return aboutCenter(start, center, pointTowards(center, secondPos, distance(start, center)), reverse)
}

export interface StraightStep {
  type: 'config'
  points: [Point, Point]
  startWidth?: number
}

export interface ArcStep {
  type: 'arc'
  /** The direction in which the next step goes on. */
  points: [Point, Point]
  isBigCircle: boolean
  isClockwise: boolean
  radius?: number
}

/** The tangent at `start` in the direction of travel, which the points of the previous step give. */
export const getVerticalPoints = (start: Point, pts?: readonly Point[] | null): [Point, Point] => [
  copyPoint(start),
  add(start, pts?.length ? direction(pts[0], pts[1]) : { x: 1, y: 0 }),
]

/** The tangent at the end of an arc in the direction of travel. */
export function savePreDirectPoints(
  _start: Point,
  end: Point,
  center: Point,
  _isBigCircle: boolean,
  isClockwise: boolean,
): [Point, Point] {
  const left = leftNormal(direction(center, end))
  return [copyPoint(end), along(end, left, isClockwise ? -1 : 1)]
}

/** One step of drawing arc after arc, each going on in the direction in which the one before ended. */
export function changeArcD(
  start: Point,
  end: Point,
  pts?: readonly Point[] | null,
  isClickCtrl = false,
  isChangeWidth = false,
  isSetDirect = false,
  endWidth = 0,
): StraightStep | ArcStep {
  const tangent = pts?.length ? direction(pts[0], pts[1]) : { x: 1, y: 0 }
  const chord = sub(end, start)
  if (dcmp(cross(tangent, direction(start, end))) === 0 && dot(chord, tangent) > 0) {
    const points: [Point, Point] = [copyPoint(start), copyPoint(end)]
    return !isChangeWidth && pts && !isSetDirect
      ? { type: 'config', points, startWidth: endWidth }
      : { type: 'config', points }
  }
  const center = centerByTangent(start, tangent, end)
  const isLeft = cross(tangent, chord) > 0
  const isLarge = dot(tangent, chord) < 0
  const radius = distance(end, center)
  const isClockwise = isLeft === isClickCtrl
  const isBigCircle = isLarge !== isClickCtrl
  const points = savePreDirectPoints(start, end, center, isBigCircle, isClockwise)
  return { type: 'arc', points, isBigCircle, isClockwise, ...(Number.isFinite(radius) && { radius }) }
}
