import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, polar, sub } from '#geometry/base/vec.ts'
import {
  CutIndexStyleEnum,
  imagePlaces,
  isTurning,
  numberPlaces,
  type Triple,
} from '../../objects/annotation/interView/cutPath.ts'

/** On paper. */
const TICK = 6
const ARM = 10
const SECTION_NUMBER = 8

/**
 * The marks of a cut through the points, with the strokes that show where one looks: to the side on which `view` lies,
 * and to the right before somebody has said so. `ratio` is how much larger than on paper they are drawn.
 */
export function cutMarks(points: readonly Point[], style: number, ratio: number, view?: Point) {
  const armTo = (from: Point, to: Point): Point =>
    // Marks that stand close to each other meet.
    polar(from, Math.min(ARM * ratio, distance(from, to)), directionAngle(from, to))
  const last = points.length - 1
  const [start, next] = points
  const side = view && cross(sub(next, start), sub(view, start)) > 0 ? 1 : -1
  const look = (from: Point, to: Point) => directionAngle(from, to) + (side * Math.PI) / 2
  const ends = [look(start, next), look(points[last - 1], points[last])]
  const isSection = style === CutIndexStyleEnum.section
  const tick = (i: number, end: 0 | 1) => (isSection ? points[i] : polar(points[i], TICK * ratio, ends[end]))
  const pointArray = points.map((vertex, i): Triple => {
    const back = i > 0 ? armTo(vertex, points[i - 1]) : undefined
    const on = i < last ? armTo(vertex, points[i + 1]) : undefined
    if (!back) return [tick(i, 0), vertex, on as Point]
    if (on) return [back, vertex, on]
    return isTurning(style) ? [back, vertex, tick(i, 1)] : [tick(i, 1), vertex, back]
  })
  const numberTextPtArr = isSection
    ? [0, last].map((i) => polar(points[i], SECTION_NUMBER * ratio, ends[i ? 1 : 0]))
    : numberPlaces(pointArray, style, ratio)
  // The number of the sheet stands on the other side of the cut.
  const mode = Math.sin(ends[0]) > 0 ? 3 : 1
  const [first, second] = imagePlaces(pointArray, style).map((point) => ({ point, mode }))
  return { pointArray, numberTextPtArr, cutImageNumberStartPt: first, cutImageNumberEndPt: second }
}
