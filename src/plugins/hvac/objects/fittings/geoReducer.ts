import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, leftNormal, midPoint, negate, sub, unit } from '#geometry/base/vec.ts'
import { footOnLine, perpendicularPair } from '#geometry/line/lineMath.ts'
import type { Fitting } from '#plugins/shared/fittings/contacts.ts'
import { STUB } from '#plugins/shared/fittings/outline.ts'
import type { UnitShape } from '../../names.ts'

/** One end of a reducer. */
export interface ReducerEnd {
  /** The duct or the fitting there. */
  partnerID?: string
  leftPoint: Point
  rightPoint: Point
  section: UnitShape
  thickness: number
}

interface Duct {
  selId: string
  start: Point
  end: Point
  width: number
  customedProps: { crossSectionType: UnitShape }
}

/** As long as a reducer is at least. */
export const shortestReducer = (stub: number): number => 6 * stub

export const endMiddle = ({ leftPoint, rightPoint }: ReducerEnd): Point => midPoint(leftPoint, rightPoint)

/** Out of the reducer at one of its ends. With one flat side its ends lie beside each other. */
export function wayOut(end: ReducerEnd, other: ReducerEnd): Point {
  const [middle, its] = [endMiddle(end), endMiddle(other)]
  const direct = unit(sub(middle, its))
  const across = sub(end.rightPoint, end.leftPoint)
  if (Math.abs(dot(unit(across), direct)) < IN_LINE) return direct
  const normal = leftNormal(unit(across))
  return dot(normal, direct) < 0 ? negate(normal) : normal
}
const IN_LINE = 1e-6

/** Across the line between the middles of both ends. */
export function endAcross(middle: Point, other: Point, isFirst: boolean, width: number) {
  const [from, to] = isFirst ? [middle, other] : [other, middle]
  const [leftPoint, rightPoint] = perpendicularPair(from, to, middle, width / 2)
  return { leftPoint, rightPoint }
}

/** Sorts the points by x, then by y, and gives the first. */
export const getMinPoint = (points: Point[]): Point => points.sort((a, b) => a.x - b.x || a.y - b.y)[0]

type Pair = [ductEnd: Point, mouth: Point]
const nearest = (pairs: Pair[]): Pair => pairs.sort(([a, b], [c, d]) => distance(a, b) - distance(c, d))[0]

/** The end of a duct and the mouth of a fitting between which a reducer fits; empty when none looks the same way. */
export function isParallel([duct]: readonly { start: Point; end: Point }[], { joint }: Fitting): Pair | [] {
  const way = unit(sub(duct.end, duct.start))
  const mouths = joint.mouths.filter((mouth) => Math.abs(cross(way, mouth.way)) < 1e-4).map(({ point }) => point)
  if (mouths.length === 1) {
    const [mouth] = mouths
    return [distance(duct.end, mouth) < distance(duct.start, mouth) ? duct.end : duct.start, mouth]
  }
  if (mouths.length !== 2) return []
  return nearest([duct.start, duct.end].flatMap((end) => mouths.map((mouth): Pair => [end, mouth])))
}

/**
 * The ends of a reducer between two ducts in line, each with the name of its duct. It fills the gap between them; where
 * that is too short both ducts give way.
 */
export function twoDuctFun(ducts: readonly [Duct, Duct], stub = STUB): { customedProps: { endLines: ReducerEnd[] } } {
  const [first, second] = ducts
  const ends = [first.start, first.end].flatMap((own) => [second.start, second.end].map((its): Pair => [own, its]))
  const [from, to] = nearest(ends)
  const far = distance(first.start, from) < distance(first.end, from) ? first.end : first.start
  // Ducts that touch or lie on each other have no gap that tells the direction.
  const way = unit(sub(from, far))
  const length = Math.max(shortestReducer(stub), Math.abs(dot(sub(to, from), way)))
  const middle = midPoint(from, to)
  const places = [along(middle, way, -length / 2), along(middle, way, length / 2)]
  const endLines = ducts.map(({ selId, width, start, end, customedProps }, i) => {
    // One may lie beside the other.
    const place = footOnLine(start, end, places[i])
    return {
      ...endAcross(place, along(place, way, i ? -length : length), i === 0, width),
      partnerID: selId,
      section: customedProps.crossSectionType,
      thickness: width,
    }
  })
  return { customedProps: { endLines } }
}
