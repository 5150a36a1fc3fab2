import { insertPoint } from '#commands/dimension/continue/chainPoints.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type ChainItem, measuredPoints } from '#database/entities/dimension/continued/chain.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, dot, samePoint, sub } from '#geometry/base/vec.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { type Bubble, bubblesOf, leaderDirection, type Side, sides } from '../../../objects/annotation/axis/bubbles.ts'
import { type DbAxisNetDimension, isDbAxisNetDimension } from '../../../objects/annotation/axisNet/axisNetDimension.ts'

/** The dimensions along a row of axis numbers. Nothing ties them to it but their place. */

export interface ChainEdit {
  chain: DbAxisNetDimension
  /** None when no distance is left. */
  items: ChainItem[]
}

const NEAR = 1

const isOnLeader = (bubble: Bubble, point: Point): boolean => {
  const way = leaderDirection(bubble)
  const offset = sub(point, bubble.from.start)
  const reach = dot(offset, way)
  const isBeside = Math.abs(offset.x * way.y - offset.y * way.x) < NEAR
  return isBeside && reach > -NEAR && reach < distance(bubble.from.start, bubble.disc.end)
}

/** From the first of the row to the last; those nearer to the axes first. */
function chainsAlong(drawing: DbDrawing, props: AxisDimensionProps, side: Side): DbAxisNetDimension[] {
  const bubbles = bubblesOf(props, side)
  const away = ({ items: [first] }: DbAxisNetDimension) => distance(first.linePoint2, first.dimLinePoint)
  return drawing
    .entities()
    .filter(isDbAxisNetDimension)
    .filter((chain) => {
      const points = chain.getLinePoints()
      const ends = [points[0], points[points.length - 1]]
      return chain.editable && ends.every((end) => bubbles.some((bubble) => isOnLeader(bubble, end)))
    })
    .toSorted((a, b) => away(a) - away(b))
}

/** What was written for a distance stays where it stays the same. */
function through(items: readonly ChainItem[], points: readonly Point[]): ChainItem[] {
  const [{ textPt: _text, defaultTextPt: _default, dimensionText: _written, ...look }] = items
  const away = sub(look.dimLinePoint, look.linePoint2)
  return points.slice(1).map((linePoint2, i) => {
    const linePoint1 = points[i]
    const same = items.find((item) => samePoint(item.linePoint1, linePoint1) && samePoint(item.linePoint2, linePoint2))
    return same ?? { ...look, linePoint1, linePoint2, dimLinePoint: add(linePoint2, away) }
  })
}

/** Axes without numbers are no longer measured. */
export function chainsWithout(
  drawing: DbDrawing,
  props: AxisDimensionProps,
  isGone: (place: number) => boolean,
): ChainEdit[] {
  return sides.flatMap((side) => {
    const gone = bubblesOf(props, side).filter((_, place) => isGone(place))
    const isLeft = (point: Point) => !gone.some((bubble) => isOnLeader(bubble, point))
    const [detailed, ...others] = chainsAlong(drawing, props, side)
    if (!detailed) return []
    const left = measuredPoints(detailed.items).filter(isLeft)
    const ends = [left[0], left[left.length - 1]]
    return [detailed, ...others].flatMap((chain) => {
      const points = measuredPoints(chain.items)
      if (points.every(isLeft)) return []
      const next = chain !== detailed && points.length === 2 ? ends : points.filter(isLeft)
      return { chain, items: left.length > 1 && next.length > 1 ? through(chain.items, next) : [] }
    })
  })
}

/** A further axis is measured too; the overall dimension grows when it is the new end. */
export function chainsWith(drawing: DbDrawing, props: AxisDimensionProps, axis: readonly Point[]): ChainEdit[] {
  return sides.flatMap((side) => {
    const [detailed, ...others] = chainsAlong(drawing, props, side)
    if (!detailed) return []
    return [detailed, ...others].flatMap((chain) => {
      const { items } = chain
      const [first, last] = [items[0].linePoint1, items[items.length - 1].linePoint2]
      const point = footOnLine(first, last, axis[side])
      const isOutside = dot(sub(point, first), sub(point, last)) > 0
      if (chain !== detailed && items.length === 1) {
        if (!isOutside) return []
        const isBefore = distance(point, first) < distance(point, last)
        return { chain, items: through(items, isBefore ? [point, last] : [first, point]) }
      }
      const inserted = insertPoint(items, point)
      return inserted ? { chain, items: inserted.items } : []
    })
  })
}
