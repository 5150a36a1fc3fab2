import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { deltaOf, deltaText } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { add, distance, mul, rotateVector } from '#geometry/base/vec.ts'
import {
  type AxisBubble,
  type AxisDimensionProps,
  type AxisNumber,
  CircleWriting,
  DEFAULT_COEFFICIENT,
} from './axisProps.ts'
import type { Bubble } from './bubbles.ts'

/** How axis numbers are written into their bubbles. */

/** What the letter hides that stands for an empty number while one looks for it. */
export const BLANK = ' '

/** Additional axes are numbered like fractions, such as 1/3: both parts where there are two. */
export function partsOf(number: string): [string, string] | undefined {
  const [first, slash] = number
  return slash === '/' && first !== '/' ? [first, number.slice(2)] : undefined
}

export type Measure = (text: AxisNumber) => { width: number; height: number }
export const measuring =
  (drawing: DbDrawing): Measure =>
  (text) => {
    const { leftBottom, leftTop, rightBottom } = drawing
      .createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, text)
      .getTextAreaAroundPoints()
    return { width: distance(leftBottom, rightBottom), height: distance(leftBottom, leftTop) }
  }

const RAISED = 0.15

/** The number in its usual size, smaller when it is wider than the bubble. Without a text style it stands a bit higher. */
export function fitted({ from, disc, number }: Bubble, measure: Measure): Bubble {
  const { factor, position } = disc
  const diameter = disc.diameter * disc.drawingRatio
  const usual = { ...number, fontSize: diameter * factor }
  const { width, height } = measure(usual)
  const shrunk = width > diameter ? diameter / width : 1
  const raise = number.textStyleId ? 0 : RAISED * height * shrunk
  return {
    from,
    disc,
    number: { ...usual, fontSize: usual.fontSize * shrunk, position: add(position, { x: 0, y: raise }) },
  }
}

export const renamed = ({ from, disc, number }: Bubble, tag: string): Bubble => ({
  from,
  disc: { ...disc, tag },
  number: { ...number, delta: deltaOf(tag) },
})

/** A part of a fraction takes at most half of the bubble in width and in height. */
export function partSize(
  number: AxisNumber,
  { diameter, factor, drawingRatio }: AxisBubble,
  part: string,
  measure: Measure,
): number {
  const whole = diameter * drawingRatio
  const usual = whole * factor
  const { width, height } = measure({ ...number, delta: deltaOf(part), fontSize: usual })
  const byWidth = width > whole / 2 ? (whole * usual) / (2 * width) : usual
  const fit = height > whole / 2 ? (whole * byWidth) / (2 * height) : byWidth
  return part.length === 1 ? 0.8 * fit : fit
}

type Look = Pick<AxisDimensionProps, 'circleWriting' | 'textFontSizeCoefficient'>

const LARGER = 1.1

/** Of the number, or of the two parts of a fraction. */
export function sizesOf({ disc, number }: Bubble, look: Look, measure: Measure): [number, number] {
  const { circleWriting, textFontSizeCoefficient } = look
  const factor = (textFontSizeCoefficient || DEFAULT_COEFFICIENT) / DEFAULT_COEFFICIENT
  const size = number.fontSize * factor * (circleWriting === CircleWriting.LARGE ? LARGER : 1)
  const parts = partsOf(deltaText(number.delta))
  if (!parts || parts[1].length < 2) return [size, size]
  return parts.map((part) => partSize(number, disc, part, measure)) as [number, number]
}

/** The places of both parts beside the stroke, relative to the radius, and the most that a part may be high. */
const PARTS: readonly Point[] = [
  { x: -0.38, y: 0.38 },
  { x: 0.38, y: -0.38 },
]
const HIGHEST_PART = 0.42

/** One text, or two beside the stroke of a fraction. */
export function writtenNumber(bubble: Bubble, look: Look, measure: Measure): AxisNumber[] {
  const { disc, number } = bubble
  const sizes = sizesOf(bubble, look, measure)
  const parts = partsOf(deltaText(number.delta))
  if (!parts)
    return [
      look.circleWriting === CircleWriting.NARROWED
        ? narrowed(bubble, sizes[0], measure)
        : { ...number, fontSize: sizes[0] },
    ]
  const diameter = disc.diameter * disc.drawingRatio
  return parts.map((part, i) => ({
    ...number,
    delta: deltaOf(part),
    fontSize: Math.min(sizes[i], HIGHEST_PART * diameter),
    position: add(disc.position, rotateVector(mul(PARTS[i], diameter / 2), toRadian(number.rotate ?? 0))),
  }))
}

/** As high as every other number of the row, however long it is. */
function narrowed({ disc, number }: Bubble, size: number, measure: Measure): AxisNumber {
  const diameter = disc.diameter * disc.drawingRatio
  const high = { ...number, fontSize: Math.max(size, diameter * disc.factor) }
  const { width } = measure(high)
  return width > diameter ? { ...high, widthFactor: ((number.widthFactor ?? 1) * diameter) / width } : high
}
