import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { distance, rotateVector, sub } from '#geometry/base/vec.ts'
import { itemLength, itemPointAt } from '#geometry/polyline/segments.ts'

/** How cells fit their line or arc. Stored. */
export const PatternAlignment = { selfAdjusting: 0, bothSides: 1, middle: 2 } as const
/** Where the path runs through the pattern, seen along it. Stored. */
export const PatternBaseline = { middle: 0, left: 1, right: 2 } as const

export interface LinePatternProps {
  dataArray: PolylineItem[]
  symbolId: string
  /** The height of the symbol, before the ratio. */
  patternWidth: number
  hatchRatio: number
  alignment: number
  baselineLocation: number
}

export interface Cell {
  position: Point
  sx: number
  sy: number
  /** Degrees. */
  rotate: number
}

/** More cells than anybody could tell apart. */
const MOST_CELLS = 10_000
const SHORTEST_CELL = 1

/** The symbol is scaled to its height in the pattern; one without a height stays as it is. */
export function scaleOf({ patternWidth, hatchRatio }: LinePatternProps, symbol: Bbox): number {
  const height = symbol.maxY - symbol.minY
  return height > 0 ? (patternWidth * hatchRatio) / height : 1
}

/** Where cells of some length begin and end on a way, as shares of it. */
function spansOn(length: number, cell: number, alignment: number): [from: number, to: number][] {
  const share = cell / length
  if (alignment === PatternAlignment.selfAdjusting) {
    const count = Math.max(1, Math.round(length / cell))
    return Array.from({ length: count }, (_, i) => [i / count, (i + 1) / count])
  }
  const count = Math.floor(length / cell + 1e-6)
  const rest = 1 - count * share
  // From both ends inwards, with even gaps between the cells; or without gaps, and the rest at the ends.
  const isSpread = alignment === PatternAlignment.bothSides && count > 1
  const [first, step] = isSpread ? [0, share + rest / (count - 1)] : [rest / 2, share]
  return Array.from({ length: count }, (_, i) => [first + i * step, first + i * step + share])
}

/** Copies of a symbol along a path; each lies on the chord of its stretch, so that arcs are followed. */
export function cellsAlong(props: LinePatternProps, symbol: Bbox): Cell[] {
  const { dataArray, alignment, baselineLocation } = props
  const sy = scaleOf(props, symbol)
  const width = symbol.maxX - symbol.minX
  const cell = Math.max(width * sy, SHORTEST_CELL)
  const lengths = dataArray.map(itemLength)
  if (!(sy > 0) || lengths.reduce((sum, length) => sum + length, 0) / cell > MOST_CELLS) return []
  const { minX, minY, maxY } = symbol
  const onPath = [(minY + maxY) / 2, maxY, minY][baselineLocation] ?? (minY + maxY) / 2
  return dataArray.flatMap((item, i) =>
    (lengths[i] > 0 ? spansOn(lengths[i], cell, alignment) : []).map(([from, to]) => {
      const [start, end] = [itemPointAt(item, from), itemPointAt(item, to)]
      const angle = Math.atan2(end.y - start.y, end.x - start.x)
      const sx = width > 0 ? distance(start, end) / width : sy
      const position = sub(start, rotateVector({ x: minX * sx, y: onPath * sy }, angle))
      return { position, sx, sy, rotate: toDegree(angle) }
    }),
  )
}
