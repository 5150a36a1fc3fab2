import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import {
  add,
  along,
  distance,
  dot,
  polar,
  rotateAbout,
  rotateVector,
  samePoint,
  sub,
  unit,
} from '#geometry/base/vec.ts'

/** A mark of the cut: from one arm over a vertex of the cut's path to the other arm. */
export type Triple = [arm: Point, vertex: Point, arm: Point]

export const CutIndexStyleEnum = { straight: 0, turning: 1, turningTwice: 2, section: 3 } as const

/** Marks of a cut face have no strokes that show where one looks; its number stands on that side. Stored. */
export const CutTypeEnum = { section: 0, face: 1 } as const
/** At which ends of the cut the sheet is named. Stored. */
export const SheetAtEnum = { start: 0, end: 1, both: 2 } as const

/** On paper. */
const NUMBER_AWAY = 10
const CORNER_AWAY = 4

export const isTurning = (style: number): boolean =>
  style === CutIndexStyleEnum.turning || style === CutIndexStyleEnum.turningTwice

/** The short stroke that shows where one looks: at the last mark of a turning cut it comes last. */
export const tickOf = (triples: readonly Triple[], index: number, style: number): Point =>
  triples[index][isTurning(style) && index > 0 ? 2 : 0]
const pathArmOf = (triples: readonly Triple[], index: number, style: number): Point =>
  triples[index][isTurning(style) && index > 0 ? 0 : 2]

/** Where the numbers stand until somebody moves them. */
export function numberPlaces(triples: readonly Triple[], style: number, ratio: number): Point[] {
  const last = triples.length - 1
  if (last < 1) return []
  if (style === CutIndexStyleEnum.section) return [triples[0][1], triples[1][1]]
  return [0, last].map((i) => {
    const [, vertex] = triples[i]
    return along(vertex, unit(sub(tickOf(triples, i, style), vertex)), NUMBER_AWAY * ratio)
  })
}
export const imagePlaces = (triples: readonly Triple[], style: number): Point[] =>
  triples.length < 2 ? [] : [0, triples.length - 1].map((i) => pathArmOf(triples, i, style))

/** Outside the corner, opposite the arms. */
export function cornerPlace([first, vertex, second]: Triple, ratio: number): Point {
  const away = CORNER_AWAY * ratio
  const inwards = add(unit(sub(first, vertex)), unit(sub(second, vertex)))
  if (!samePoint(inwards, { x: 0, y: 0 })) return along(vertex, unit(inwards), -away)
  const middle = (directionAngle(vertex, first) + directionAngle(vertex, second)) / 2
  return polar(vertex, away, middle + Math.PI)
}

/** The way from each mark to the next one. */
export const betweenMarks = (triples: readonly Triple[], style: number): [Point, Point][] =>
  triples.slice(1).flatMap((next, i): [Point, Point][] => {
    const [, vertex, on] = triples[i]
    const from = i ? on : pathArmOf(triples, 0, style)
    const to = i + 2 < triples.length ? next[0] : pathArmOf(triples, i + 1, style)
    // Marks that stand close to each other meet.
    return dot(sub(to, from), sub(next[1], vertex)) > 1e-6 ? [[from, to]] : []
  })

/** The strokes of a mark: all of it, or only those along the cut. */
export const strokesOf = (triples: readonly Triple[], index: number, style: number, cutType: number): Point[] =>
  cutType === CutTypeEnum.face && (index === 0 || index === triples.length - 1)
    ? [triples[index][1], pathArmOf(triples, index, style)]
    : triples[index]

/** The path between the circles at its ends. */
export function betweenCircles(triples: readonly Triple[], radius: number, style: number): Point[] {
  const points = triples.map(([, vertex]) => vertex)
  // A vertex that was dropped on its neighbour leaves no direction.
  const shortened = (from: Point, to: Point) =>
    samePoint(from, to) ? from : along(from, unit(sub(to, from)), Math.min(radius, distance(from, to)))
  const last = points.length - 1
  if (last < 1) return []
  const start = style === CutIndexStyleEnum.section ? points[0] : shortened(points[0], points[1])
  return [start, ...points.slice(1, -1), shortened(points[last], points[last - 1])]
}

/** Marks so many times as large. Those that stand close to each other meet. */
export const enlarged = (triples: readonly Triple[], factor: number): Triple[] =>
  triples.map(([first, vertex, second], i): Triple => {
    const arm = (point: Point): Point => {
      const way = sub(point, vertex)
      const far = along(vertex, way, factor)
      const isPassed = (next?: Triple) =>
        next && samePoint(unit(sub(next[1], vertex)), unit(way)) && distance(vertex, far) > distance(vertex, next[1])
      return [triples[i - 1], triples[i + 1]].find(isPassed)?.[1] ?? far
    }
    return [arm(first), vertex, arm(second)]
  })

/** What belongs to a mark goes round with it. */
export interface Motion {
  from: Point
  to: Point
  angle: number
}
export const carried = (point: Point, { from, to, angle }: Motion): Point =>
  add(to, rotateVector(sub(point, from), angle))

/** A vertex somewhere else: the arms along the path still point to their neighbours, and ticks stay across it. */
export function withVertex(
  triples: readonly Triple[],
  index: number,
  to: Point,
): { triples: Triple[]; ends: [Motion, Motion] } {
  const before = triples.map(([, vertex]) => vertex)
  const after = before.with(index, to)
  const turn = (i: number, other: number) =>
    before[other] ? directionAngle(after[i], after[other]) - directionAngle(before[i], before[other]) : undefined
  const moved = triples.map(([first, vertex, second], i): Triple => {
    const [back, on] = [turn(i, i - 1), turn(i, i + 1)]
    const arm = (point: Point, angle = 0) => rotateAbout(after[i], add(point, sub(after[i], vertex)), angle)
    return [arm(first, back ?? on), after[i], arm(second, on ?? back)]
  })
  const last = triples.length - 1
  const motion = (i: number, other: number): Motion => ({ from: before[i], to: after[i], angle: turn(i, other) ?? 0 })
  return { triples: moved, ends: [motion(0, 1), motion(last, last - 1)] }
}
