import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type ChainItem, lineMiddle } from '#database/entities/dimension/continued/chain.ts'
import { GeoAxisNetDimension } from '#database/entities/dimension/continued/geoAxisNet.ts'
import { resetAlignedDimensionTextPt } from '#database/entities/dimension/continued/texts.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, dot, midPoint, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'

/** Half of what the text needs, on the sheet. */
const ROOM = 6

/**
 * Leaders of axis numbers run through the overall dimension line. A text that one of them would strike out stands over
 * the nearest distance that has room for it.
 */
export function withClearText(item: ChainItem, axes: readonly Point[], drawing: DbDrawing, ratio: number): ChainItem {
  const room = ROOM * ratio
  const way = direction(item.linePoint1, item.linePoint2)
  const middle = lineMiddle(item)
  const gap = (point: Point, to: Point) => Math.abs(dot(sub(point, to), way))
  if (!axes.some((axis) => gap(axis, item.textPt ?? middle) < room)) return item
  const { textPt: _text, defaultTextPt: _default, ...bare } = item
  const away = sub(item.dimLinePoint, item.linePoint2)
  const [bay] = axes
    .slice(1)
    .map((axis, i) => [axes[i], axis] as const)
    .filter(([a, b]) => distance(a, b) > 2 * room)
    .toSorted(([a, b], [c, d]) => gap(midPoint(a, b), middle) - gap(midPoint(c, d), middle))
  if (!bay) return bare
  const [linePoint1, linePoint2] = bay
  const over = { ...bare, linePoint1, linePoint2, dimLinePoint: add(linePoint2, away) }
  const textPt = resetAlignedDimensionTextPt(GeoAxisNetDimension.createTempDimension(over, drawing))
  return { ...bare, textPt, defaultTextPt: false }
}
