import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'
import { type AxisDimensionProps, EMPTY_SLOT } from './axisProps.ts'
import { type Bubble, bubblesOf, chordPoint, connectorOf, drawnRadius, sides } from './bubbles.ts'
import { type Measure, partsOf, writtenNumber } from './numbers.ts'

const line = ({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): TemplateRecord => ({
  typeName: ObjectNameEnum.Line,
  x1,
  y1,
  x2,
  y2,
})

/**
 * Commands count the circles to find a bubble again, so that empty slots have theirs as well, and know the texts of one
 * bubble by their standing next to each other.
 */
function bubbleContent(bubble: Bubble, props: AxisDimensionProps, measure: Measure): TemplateRecord[] {
  const radius = drawnRadius(props)
  const { disc, from } = bubble
  const { x: cx, y: cy } = disc.position
  const connector = connectorOf(bubble, radius)
  const slant = Math.PI / 4 + toRadian(bubble.number.rotate ?? 0)
  const stroke = partsOf(disc.tag) && !props.hideText
  const opacity = from.opacity ?? 0
  const hidden = (isHidden?: boolean) => ({ opacity: isHidden ? EMPTY_SLOT : opacity })
  return [
    { typeName: ObjectNameEnum.Circle, cx, cy, radius, ...hidden() },
    { ...line(from.start, chordPoint(bubble, radius)), ...hidden() },
    ...(connector ? [{ ...line(...connector), ...hidden(!props.hasLine) }] : []),
    ...(stroke
      ? [
          {
            ...line(polar(disc.position, radius, slant + Math.PI), polar(disc.position, radius, slant)),
            ...hidden(),
          },
        ]
      : []),
    ...writtenNumber(bubble, props, measure).map((text) => ({
      ...text,
      typeName: ObjectNameEnum.MultiText,
      ...hidden(props.hideText),
    })),
  ]
}

/** First the row at the first ends of the axes, then the other one. */
export const axisContent = (props: AxisDimensionProps, measure: Measure): TemplateRecord[] =>
  sides.flatMap((side) => bubblesOf(props, side).flatMap((bubble) => bubbleContent(bubble, props, measure)))
