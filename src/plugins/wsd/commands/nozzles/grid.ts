import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import {
  type Corners,
  type Grid,
  gridIn,
  linesOf,
  type Spread,
  spreadByCount,
} from '../../../shared/placing/arranging.ts'
import { ConnectPipeWayEnum, type RectNozzleParams } from '../../panels/nozzles/nozzleRecord.ts'

/** A length at a slant is never exact. */
const SLACK = 1e-6

/** As few as the greatest distance allows, half a distance from the edges. */
export const spreadWithin = (side: number, most: number): Spread =>
  spreadByCount(side, Math.max(1, Math.ceil(side / most - SLACK)), 0.5)

export interface NozzleGrid extends Grid {
  inRow: Spread
  inColumn: Spread
}

export function nozzleGrid(
  corners: Corners,
  { maxColSpacing, maxRowSpacing }: Pick<RectNozzleParams, 'maxColSpacing' | 'maxRowSpacing'>,
): NozzleGrid {
  const [corner, beside, , across] = corners
  const inRow = spreadWithin(distance(corner, beside), maxColSpacing)
  const inColumn = spreadWithin(distance(corner, across), maxRowSpacing)
  return { ...gridIn(corners, inRow, inColumn), inRow, inColumn }
}

/** From the first to the last sprinkler of each row or column. */
export function pipesIn(grid: Grid, way: RectNozzleParams['connectPipeWay']): [Point, Point][] {
  if (way === ConnectPipeWayEnum.None) return []
  const lines = linesOf(grid, way === ConnectPipeWayEnum.RowConnect ? 'row' : 'column')
  return lines.flatMap((line): [Point, Point][] =>
    line.length > 1 ? [[grid.points[line[0]], grid.points[line[line.length - 1]]]] : [],
  )
}

/** The distances along a side: from its corner to the first one, between them, and to its other end. */
export function gapsAlong(from: Point, to: Point, { count, spacing, edge }: Spread): [Point, Point][] {
  const side = distance(from, to)
  const at = (way: number): Point => ({
    x: from.x + ((to.x - from.x) * way) / side,
    y: from.y + ((to.y - from.y) * way) / side,
  })
  const stops = [0, ...Array.from({ length: count }, (_, i) => edge + i * spacing), side].map(at)
  return stops.slice(1).map((stop, i) => [stops[i], stop])
}
