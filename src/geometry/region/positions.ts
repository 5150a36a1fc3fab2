import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import type { Point } from '../base/types.ts'
import { distance } from '../base/vec.ts'
import { type GraphEdge, type GraphPoint, shaped } from './edge.ts'

/** Points by their place. */
export class PositionMap {
  private readonly cells = new Map<number, GraphPoint[]>()

  constructor(private readonly tol: number = HATCH_TOL) {}

  save(point: GraphPoint): void {
    const key = keyOf(this.cellOf(point.x), this.cellOf(point.y))
    const cell = this.cells.get(key)
    if (cell) cell.push(point)
    else this.cells.set(key, [point])
  }

  /** The nearest of the points within the tolerance. */
  getPointByLoc(p: Point): GraphPoint | undefined {
    const { tol } = this
    let nearest: GraphPoint | undefined
    let least = tol
    for (const i of this.cellsAround(p.x)) {
      for (const j of this.cellsAround(p.y)) {
        for (const known of this.cells.get(keyOf(i, j)) ?? []) {
          const d = distance(known, p)
          if (d > least) continue
          nearest = known
          least = d
        }
      }
    }
    return nearest
  }

  /** The tolerance is narrower than a cell. Counting up would never end far from the origin, where adding 1 changes nothing. */
  private cellsAround(value: number): number[] {
    const [first, last] = [this.cellOf(value - this.tol), this.cellOf(value + this.tol)]
    return first === last ? [first] : [first, last]
  }

  private cellOf(value: number): number {
    return Math.floor(value / (4 * this.tol))
  }
}

/** Cells far apart may share a key; distances tell their points apart. */
const keyOf = (i: number, j: number) => Math.imul(i, 73856093) ^ Math.imul(j, 19349663)

/** The points without those that lie on an earlier one, which takes over their edges. */
export function removeDuplicatePt(
  points: readonly GraphPoint[],
  edges: readonly GraphEdge[],
  tol?: number,
): GraphPoint[] {
  const positions = new PositionMap(tol)
  const byId = new Map(edges.map((edge) => [edge.id, edge]))
  const moved = new Set<GraphEdge>()
  const kept = points.filter((point) => {
    const same = positions.getPointByLoc(point)
    if (!same) positions.save(point)
    for (const edge of same ? point.edges.flatMap((id) => byId.get(id) ?? []) : []) {
      same!.edges.push(edge.id)
      if (edge.start === point) edge.start = same!
      if (edge.end === point) edge.end = same!
      moved.add(edge)
    }
    return !same
  })
  for (const edge of moved) shaped(edge)
  return kept
}
