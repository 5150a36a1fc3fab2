import { convertTypeName } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getBboxFromPoints, isPointInBbox } from '#geometry/base/bboxMath.ts'
import { pointInPolygon, polygonArea, signedArea } from '#geometry/polygon/polygonMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, leftNormal, midPoint, sub } from '#geometry/base/vec.ts'
import { type DbCurve, isDbCurve } from '../base/curve.ts'

/** The boundary of a hatch: JSON text of loops, each a list of the records of curves that follow each other. */

export interface LoopRecord {
  typeName: string
  [attribute: string]: any
}

/** A filled area: the curves round it, and those round each hole. */
export interface HatchRegion<C = DbCurve> {
  models: C[]
  holes: C[][]
}

/** Any curve with an end can stand in a boundary. */
export function boundaryCurve(drawing: DbDrawing, record: LoopRecord): DbCurve | undefined {
  const { typeName } = record
  if (!drawing.classes.isRegisteredClass(typeName)) return undefined
  const made = drawing.createTempEntity(typeName, record)
  return isDbCurve(made) && !made.isUnbounded ? made : undefined
}

/** Nothing for a text that holds no loops. Old records name their type differently. */
export function parseLoops(pathGraphics: string | undefined): LoopRecord[][] | undefined {
  try {
    const loops: unknown = JSON.parse(pathGraphics ?? '')
    if (!Array.isArray(loops) || !loops.length || !loops.every(Array.isArray)) return undefined
    return loops.map((loop) => loop.map(withTypeName))
  } catch {
    return undefined
  }
}

function withTypeName(record: LoopRecord): LoopRecord {
  if (record.typeName !== undefined) return { ...record, typeName: convertTypeName(record.typeName) }
  const { type, ...rest } = record
  return { ...rest, typeName: convertTypeName(String(type)) }
}

export const toCurves = (drawing: DbDrawing, loops: readonly LoopRecord[][]): DbCurve[][] =>
  loops.map((loop) => loop.flatMap((record) => boundaryCurve(drawing, record) ?? []))

export const recordOf = ({ typeName, attrs }: DbCurve): LoopRecord => ({ ...attrs, typeName })

/** Region after region, the outer loop first. */
export const loopsOf = <C>(regions: readonly HatchRegion<C>[]): C[][] =>
  regions.flatMap(({ models, holes }) => [models, ...holes])

// ----- loops as rings of points -----

/** Ends this far apart, measured by the length of their curves, no longer belong together. */
const WIDEST_GAP = 0.01

const lengthOf = (points: readonly Point[]) => points.slice(1).reduce((sum, p, i) => sum + distance(points[i], p), 0)

/** The curve among the candidates that begins or ends nearest to a point, unless the gap is too wide. */
export function findNearCurve(
  curves: readonly Point[][],
  candidates: Iterable<number>,
  target: Point,
  targetIndex: number,
  lengths: readonly number[],
): { index: number; isEnd: boolean } | undefined {
  let found: { index: number; isEnd: boolean } | undefined
  let least = Infinity
  for (const index of candidates) {
    const points = curves[index]
    for (const isEnd of [false, true]) {
      const d = distance(points[isEnd ? points.length - 1 : 0], target)
      if (d >= least) continue
      found = { index, isEnd }
      least = d
    }
  }
  return found && least <= WIDEST_GAP * (lengths[found.index] + lengths[targetIndex]) ? found : undefined
}

/** The ring that curves form, given as points, in whatever order and direction they are stored. */
export function ringOf(curves: readonly Point[][]): Point[] {
  if (curves.length < 2) return [...(curves[0] ?? [])]
  const lengths = curves.map(lengthOf)
  const [start, end] = [curves[0][0], curves[0][curves[0].length - 1]]
  const gap = (p: Point) => Math.min(distance(p, curves[1][0]), distance(p, curves[1][curves[1].length - 1]))
  // The second curve tells in which direction the first one runs.
  const ring = gap(start) < gap(end) ? [...curves[0]].reverse() : [...curves[0]]
  const rest = new Set(curves.keys())
  for (let last = 0; rest.delete(last) && rest.size; ) {
    const [next] = rest
    const near = findNearCurve(curves, rest, ring[ring.length - 1], last, lengths) ?? { index: next, isEnd: false }
    const points = near.isEnd ? [...curves[near.index]].reverse() : curves[near.index]
    for (let i = 1; i < points.length; i++) ring.push(points[i])
    last = near.index
  }
  return ring
}

/** A point just inside a ring, beside its longest side: rings may share corners and sides. */
export function pointInside(ring: readonly Point[]): Point {
  let [a, b] = [ring[ring.length - 1], ring[0]]
  for (let i = 1; i < ring.length; i++)
    if (distance(ring[i - 1], ring[i]) > distance(a, b)) [a, b] = [ring[i - 1], ring[i]]
  return along(midPoint(a, b), leftNormal(sub(b, a)), signedArea(ring) > 0 ? 1e-4 : -1e-4)
}

/** A stored loop with its place among the others. */
export interface StoredRing {
  index: number
  ring: readonly Point[]
}

export const largestFirst = (rings: readonly Point[][]): StoredRing[] =>
  rings
    .map((ring, index) => ({ index, ring, area: polygonArea(ring) }))
    .sort((a, b) => b.area - a.area)
    .map(({ index, ring }) => ({ index, ring }))

/** Whether holes of the largest loop are stored anywhere but right behind it. */
export function checkAreasNeedSort([largest, ...others]: readonly StoredRing[]): boolean {
  const holes = others.filter(({ ring }) => pointInPolygon(pointInside(ring), largest.ring)).map(({ index }) => index)
  if (holes.some((index) => index < largest.index)) return true
  return holes.length > 0 && !holes.includes(largest.index + 1)
}

/** Which rings are filled, and which are the holes in each: a ring inside an odd number of others is one. */
export function nestRings(rings: readonly Point[][]): { outer: number; holes: number[] }[] {
  const parts = rings.map((ring, index) => ({
    index,
    ring,
    area: polygonArea(ring),
    box: getBboxFromPoints(ring),
    probe: pointInside(ring),
  }))
  type Part = (typeof parts)[number]
  const around = new Map(
    parts.map((part): [Part, Part[]] => [
      part,
      parts.filter(
        ({ area, box, ring }) => area > part.area && isPointInBbox(box, part.probe) && pointInPolygon(part.probe, ring),
      ),
    ]),
  )
  const areas = new Map(
    parts
      .filter((part) => around.get(part)!.length % 2 === 0)
      .map((part) => [part, { outer: part.index, holes: [] as number[] }]),
  )
  for (const part of parts) {
    const outer = around.get(part)!
    if (outer.length % 2)
      areas.get(outer.reduce((least, o) => (o.area < least.area ? o : least)))?.holes.push(part.index)
  }
  return [...areas.values()]
}
