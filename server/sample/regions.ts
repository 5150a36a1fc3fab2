/** Regions whose sides run along the axes, as sets of cells of a grid that all their corners lie on. */

export type Pt = readonly [x: number, y: number]

export interface Box {
  x: readonly [from: number, to: number]
  y: readonly [from: number, to: number]
}

/**
 * Expects x1 <= x2 and y1 <= y2; a box with swapped sides covers no cell.
 */
export const box = (x1: number, y1: number, x2: number, y2: number): Box => ({ x: [x1, x2], y: [y1, y2] })

/** Cells by their numbers. */
export type Region = ReadonlySet<number>

/**
 * Duplicates would make cells without width, and the default sort compares as text, with 10 before
 * 9.
 */
const places = (values: number[]) => [...new Set(values)].sort((a, b) => a - b)

export class Grid {
  private readonly xs: number[]
  private readonly ys: number[]
  private readonly columns: number

  constructor(boxes: readonly Box[]) {
    this.xs = places(boxes.flatMap(({ x }) => x))
    this.ys = places(boxes.flatMap(({ y }) => y))
    this.columns = this.xs.length - 1
  }

  private sides(cell: number): { x1: number; x2: number; y1: number; y2: number } {
    const [column, row] = [cell % this.columns, Math.floor(cell / this.columns)]
    return { x1: this.xs[column], x2: this.xs[column + 1], y1: this.ys[row], y2: this.ys[row + 1] }
  }

  /** What the boxes cover, without what others cover. */
  region(boxes: readonly Box[], without: readonly Box[] = []): Region {
    const cells = new Set<number>()
    // A cell counts only when it lies wholly in one box, so the sides of the boxes should be among
    // the grid's lines.
    const covers = ({ x, y }: Box, { x1, x2, y1, y2 }: ReturnType<Grid['sides']>) =>
      x[0] <= x1 && x2 <= x[1] && y[0] <= y1 && y2 <= y[1]
    for (let cell = 0; cell < this.columns * (this.ys.length - 1); cell++) {
      const sides = this.sides(cell)
      const isIn = (list: readonly Box[]) => list.some((one) => covers(one, sides))
      if (isIn(boxes) && !isIn(without)) cells.add(cell)
    }
    return cells
  }

  /** All that can be reached from a point without crossing a region. */
  around([x, y]: Pt, barrier: Region): Region {
    // A point on a line belongs to the cell after it. The point has to lie inside the grid: before
    // the first line the search gives -1.
    const column = this.xs.findLastIndex((place) => place <= x)
    const row = this.ys.findLastIndex((place) => place <= y)
    const found = new Set([row * this.columns + column])
    // A set also visits what is added during its loop, so it serves as the queue, and each cell is
    // visited once.
    for (const cell of found) {
      const at = cell % this.columns
      const next = [cell - this.columns, cell + this.columns]
      // Sideways the column has to be checked, as the number before the first cell of a row
      // belongs to the end of the previous row. Up and down, the range check below is enough.
      if (at > 0) next.push(cell - 1)
      if (at < this.columns - 1) next.push(cell + 1)
      for (const other of next)
        if (other >= 0 && other < this.columns * (this.ys.length - 1) && !barrier.has(other)) found.add(other)
    }
    return found
  }

  area(region: Region): number {
    let sum = 0
    for (const cell of region) {
      const { x1, x2, y1, y2 } = this.sides(cell)
      sum += (x2 - x1) * (y2 - y1)
    }
    return sum
  }

  /** The corners of every outline: counter-clockwise round the region, clockwise round its holes. */
  outlines(region: Region): Pt[][] {
    // Keyed by starting point; two edges leave one point where cells touch only diagonally.
    const edges = new Map<string, { from: Pt; to: Pt }[]>()
    const add = (from: Pt, to: Pt) => {
      const key = String(from)
      edges.set(key, [...(edges.get(key) ?? []), { from, to }])
    }
    // Each cell's sides run counter-clockwise, and those shared with another cell of the region
    // are left out. What remains has the region on its left, which makes holes run clockwise.
    for (const cell of region) {
      const { x1, x2, y1, y2 } = this.sides(cell)
      const column = cell % this.columns
      if (!region.has(cell - this.columns)) add([x1, y1], [x2, y1])
      if (column === this.columns - 1 || !region.has(cell + 1)) add([x2, y1], [x2, y2])
      if (!region.has(cell + this.columns)) add([x2, y2], [x1, y2])
      if (column === 0 || !region.has(cell - 1)) add([x1, y2], [x1, y1])
    }
    const outlines: Pt[][] = []
    for (const [start, leaving] of edges)
      while (leaving.length) {
        const outline: Pt[] = []
        // Uses up edges until none leaves the point reached. As many edges arrive at a point as
        // leave it, so that point is the start.
        for (let key = start; edges.get(key)?.length; ) {
          const { from, to } = edges.get(key)!.shift()!
          outline.push(from)
          key = String(to)
        }
        outlines.push(withoutMiddles(outline))
      }
    return outlines
  }
}

/** Corners only: points between two sides of one direction go. */
function withoutMiddles(outline: Pt[]): Pt[] {
  return outline.filter(([x, y], i) => {
    // Both neighbours wrap round, so the point where the walk began can go too. Of (0,0), (5,0),
    // (10,0) the middle one goes.
    const [before, after] = [outline.at(i - 1)!, outline[(i + 1) % outline.length]]
    return !((before[0] === x && x === after[0]) || (before[1] === y && y === after[1]))
  })
}
