import { insertPoint } from '#commands/dimension/continue/chainPoints.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type ChainItem, measuredPoints } from '#database/entities/dimension/continued/chain.ts'
import { keepTies } from '#database/entities/dimension/continued/ties.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, dot, samePoint, sub } from '#geometry/base/vec.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { type Bubble, bubblesOf, leaderDirection, type Side, sides } from '../../../objects/annotation/axis/bubbles.ts'
import { withClearText } from './overallText.ts'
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
  const next = points.slice(1).map((linePoint2, i) => {
    const linePoint1 = points[i]
    const same = items.find((item) => samePoint(item.linePoint1, linePoint1) && samePoint(item.linePoint2, linePoint2))
    return same ?? { ...look, linePoint1, linePoint2, dimLinePoint: add(linePoint2, away) }
  })
  return keepTies(next, items)
}

/** What becomes of the chain beside the axes, and of the overall dimension, which goes from its first point to its last. */
function edited(
  [detailed, ...others]: readonly DbAxisNetDimension[],
  change: (items: readonly ChainItem[]) => ChainItem[] | undefined,
): ChainEdit[] {
  const items = detailed && change(detailed.items)
  if (!items) return []
  const axes = measuredPoints(items)
  const rest = others.flatMap((chain) => {
    const isOverall = chain.items.length === 1
    if (!isOverall || !items.length) return { chain, items: isOverall ? [] : (change(chain.items) ?? chain.items) }
    const { drawing, customedProps } = chain
    const whole = through(chain.items, [axes[0], axes[axes.length - 1]])
    const next = whole.map((item) => withClearText(item, axes, drawing, customedProps.drawingRatio))
    return next.every((item, i) => item === chain.items[i]) ? [] : { chain, items: next }
  })
  return [{ chain: detailed, items }, ...rest]
}

/** Axes without numbers are no longer measured. */
export const chainsWithout = (
  drawing: DbDrawing,
  props: AxisDimensionProps,
  isGone: (place: number) => boolean,
): ChainEdit[] =>
  sides.flatMap((side) => {
    const gone = bubblesOf(props, side).filter((_, place) => isGone(place))
    return edited(chainsAlong(drawing, props, side), (items) => {
      const points = measuredPoints(items)
      const left = points.filter((point) => !gone.some((bubble) => isOnLeader(bubble, point)))
      if (left.length === points.length) return undefined
      return left.length > 1 ? through(items, left) : []
    })
  })

/** A further axis is measured too. */
export const chainsWith = (drawing: DbDrawing, props: AxisDimensionProps, axis: readonly Point[]): ChainEdit[] =>
  sides.flatMap((side) => edited(chainsAlong(drawing, props, side), (items) => insertPoint(items, axis[side])?.items))
