import { DbBasePolyline } from '#database/entities/base/outline.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, dot, leftNormal, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { BreakLineParam, type BreakSegment } from '../../../objects/annotation/breakLine/geoBreakLineDimension.ts'

export interface BreakLineParams {
  type: keyof typeof BreakLineParam
  /** On each line. */
  breakNum: number
  /** On paper, like the distance of a pair. */
  headLength: number
  doubleWidth: number
  /** Whether pairs and shapes hide what lies within them, or around them. */
  cuttingSwitch: 'autoCutting' | 'noCutting'
  cuttingWays: 'cuttingInner' | 'cuttingOuter'
}

/** The lines between picked points: one, a pair, or a side and the area that is kept beside it. */
export function breakSegments(
  [start, end, area]: readonly Point[],
  { type, breakNum, headLength, doubleWidth }: Omit<BreakLineParams, 'cuttingSwitch' | 'cuttingWays'>,
  drawingRatio: number,
): BreakSegment[] {
  if (!end || samePoint(start, end)) return []
  const way = unit(sub(end, start))
  const side = leftNormal(way)
  if (type === BreakLineParam.RECTBREAK) {
    const depth = area ? dot(sub(area, start), side) : 0
    if (Math.abs(depth) < 1e-6) return [{ start, end, breakNum }]
    const corners = [start, end, along(end, side, depth), along(start, side, depth)]
    return corners.map((corner, i) => ({ start: corner, end: corners[(i + 1) % 4], breakNum: i ? 0 : breakNum }))
  }
  const over = headLength * drawingRatio
  const [from, to] = [along(start, way, -over), along(end, way, over)]
  if (type !== BreakLineParam.DOUBLEBREAK) return [{ start: from, end: to, breakNum }]
  const half = (doubleWidth * drawingRatio) / 2
  return [half, -half].map((away) => {
    const offset = { x: side.x * away, y: side.y * away }
    return { start: add(from, offset), end: add(to, offset), breakNum }
  })
}

/** Every side of a closed shape with one break. Nothing for what is no closed shape. */
export function updatepolygonBreakLine(entity: DbEntity | undefined): BreakSegment[] {
  const corners = cornersOf(entity)
  return corners.flatMap((start, i) => {
    const end = corners[(i + 1) % corners.length]
    return samePoint(start, end) ? [] : [{ start, end, breakNum: 1 }]
  })
}
function cornersOf(entity: DbEntity | undefined): Point[] {
  const isOutline = entity instanceof DbBasePolyline || isDbPolyline(entity)
  return isOutline && entity.closed() ? entity.getTessellationPoints() : []
}
