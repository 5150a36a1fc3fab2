/** A straight piece in the plane of a view. */
export interface Segment {
  u0: number
  v0: number
  u1: number
  v1: number
}

const MOST_CELLS = 512

/** Segments by the squares that they run through, to find those that may meet. */
export class SegmentGrid<S extends Segment> {
  private readonly cells = new Map<number, S[]>()
  private readonly size: number

  /** `reach` is how near two segments have to come to meet. */
  constructor(
    extent: number,
    count: number,
    private readonly reach: number,
  ) {
    this.size = Math.max(extent / Math.min(MOST_CELLS, Math.ceil(Math.sqrt(count)) || 1), 4 * reach) || 1
  }

  private cellsOf({ u0, v0, u1, v1 }: Segment): number[] {
    const { size, reach } = this
    const cell = (value: number) => Math.floor(value / size)
    const [left, right] = u0 < u1 ? [u0, u1] : [u1, u0]
    const slope = (v1 - v0) / (u1 - u0)
    const found: number[] = []
    const last = cell(right + reach)
    for (let column = cell(left - reach); column <= last; column++) {
      let [from, to] = [v0, v1]
      // Of a slanted segment only the part within this column.
      if (right - left > size) {
        const at = (u: number) => v0 + slope * (Math.min(right, Math.max(left, u)) - u0)
        from = at(column * size - reach)
        to = at((column + 1) * size + reach)
      }
      const top = cell(Math.max(from, to) + reach)
      for (let row = cell(Math.min(from, to) - reach); row <= top; row++) found.push(column * 0x100000 + row)
    }
    return found
  }

  add(segment: S): void {
    for (const cell of this.cellsOf(segment)) {
      const known = this.cells.get(cell)
      if (known) known.push(segment)
      else this.cells.set(cell, [segment])
    }
  }

  /** What may meet a segment, each once. */
  near(segment: Segment): Set<S> {
    const found = new Set<S>()
    for (const cell of this.cellsOf(segment)) for (const other of this.cells.get(cell) ?? []) found.add(other)
    return found
  }
}

/** Where on `a`, from 0 to 1, another segment crosses it, or begins or ends on it. */
export function meetings(a: Segment, b: Segment, reach: number): number[] {
  const [au, av, bu, bv] = [a.u1 - a.u0, a.v1 - a.v0, b.u1 - b.u0, b.v1 - b.v0]
  const [lengthA, lengthB] = [Math.hypot(au, av), Math.hypot(bu, bv)]
  if (lengthA <= reach || lengthB <= reach) return []
  const [du, dv] = [b.u0 - a.u0, b.v0 - a.v0]
  const cross = au * bv - av * bu
  if (Math.abs(cross) > 1e-6 * lengthA * lengthB) {
    const [onA, onB] = [(du * bv - dv * bu) / cross, (du * av - dv * au) / cross]
    const slack = reach / lengthB
    return onB >= -slack && onB <= 1 + slack ? [onA] : []
  }
  // One line holds both, or they never meet.
  if (Math.abs(au * dv - av * du) > reach * lengthA) return []
  const along = (u: number, v: number) => (u * au + v * av) / lengthA ** 2
  return [along(du, dv), along(du + bu, dv + bv)]
}

/** Whether the middle of `a` lies on `b`, and both run in one direction. */
export function coincides(a: Segment, b: Segment, reach: number): boolean {
  const [au, av, bu, bv] = [a.u1 - a.u0, a.v1 - a.v0, b.u1 - b.u0, b.v1 - b.v0]
  const [lengthA, lengthB] = [Math.hypot(au, av), Math.hypot(bu, bv)]
  if (Math.abs(au * bv - av * bu) > 0.02 * lengthA * lengthB) return false
  const [du, dv] = [(a.u0 + a.u1) / 2 - b.u0, (a.v0 + a.v1) / 2 - b.v0]
  const along = (du * bu + dv * bv) / lengthB
  return Math.abs(du * bv - dv * bu) <= reach * lengthB && along >= -reach && along <= lengthB + reach
}
