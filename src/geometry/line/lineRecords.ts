/*
 * Moves both ends of a line record by one mapping of points: each exported function supplies the
 * mapping, and a shared helper writes the results into the target's four coordinates. Other
 * holders of the record see the change, except after a transform with `cloned` set.
 */
import { mirrorInLine } from './lineMath.ts'
import type { LineRecord, MatrixRecord, Point } from '../base/types.ts'
import { add, lerp, rotateAbout, rotateVector, transform } from '../base/vec.ts'

/** Moves the ends of line records. */

function setEnds<T extends LineRecord>(target: T, { x1, y1, x2, y2 }: LineRecord, move: (p: Point) => Point): T {
  const start = move({ x: x1, y: y1 })
  const end = move({ x: x2, y: y2 })
  target.x1 = start.x
  target.y1 = start.y
  target.x2 = end.x
  target.y2 = end.y
  return target
}

/** In place, or as a new record. */
export function transformBy(line: LineRecord, tf: MatrixRecord, cloned = false): LineRecord {
  // The zeros are placeholders that get overwritten; a clone carries just the four coordinates.
  return setEnds(cloned ? { x1: 0, y1: 0, x2: 0, y2: 0 } : line, line, (p) => transform(p, tf))
}

/** In place, about the origin. */
export function rotate(line: LineRecord, angle: number): void {
  setEnds(line, line, (p) => rotateVector(p, angle))
}

/** In place. */
export function rotateAboutPoint(line: LineRecord, base: Point, angle: number): void {
  setEnds(line, line, (p) => rotateAbout(base, p, angle))
}

/** In place. */
export function mirror(line: LineRecord, p1: Point, p2: Point): void {
  setEnds(line, line, (p) => mirrorInLine(p1, p2, p))
}

/** In place. */
export function translate(line: LineRecord, offset: Point): void {
  setEnds(line, line, (p) => add(p, offset))
}

/** In place. */
export function scale(line: LineRecord, base: Point, factor: number): void {
  // With base x 1 and factor 2, an end at x 4 goes to 7; factor 0 collapses the line onto `base`.
  setEnds(line, line, (p) => lerp(base, p, factor))
}
