import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { clipPolygon } from '#geometry/polygon/polygonMath.ts'
import { clipRun, makeClip } from '../clip.ts'

/** Numbers beyond this, in millimetres, aren't understood by every reader. No paper is as large. */
const FAR = 30000

const square: Point[] = [
  { x: -FAR, y: -FAR },
  { x: FAR, y: -FAR },
  { x: FAR, y: FAR },
  { x: -FAR, y: FAR },
]
const isFar = (points: readonly Point[]): boolean => points.some(({ x, y }) => Math.abs(x) > FAR || Math.abs(y) > FAR)

/** Rings without what lies out of reach. */
export const ringsInReach = (rings: readonly Point[][]): Point[][] =>
  rings.map((ring) => (isFar(ring) ? clipPolygon(ring, square) : ring)).filter(({ length }) => length > 2)

/** The parts of a line within reach, and how far from its beginning each starts. */
export function runInReach(run: Point[]): { points: Point[]; from: number }[] {
  const clip = isFar(run) ? makeClip(square) : undefined
  if (!clip) return [{ points: run, from: 0 }]
  const way = [0]
  for (let i = 1; i < run.length; i++) way.push(way[i - 1] + distance(run[i - 1], run[i]))
  return clipRun({ points: run, way }, clip).map(({ points, way: [from] = [0] }) => ({ points: [...points], from }))
}
