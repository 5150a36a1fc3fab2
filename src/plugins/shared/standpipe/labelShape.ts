import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { arrowRecords } from '#database/entities/dimension/arrowModels.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { directionAngle, toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, dot, pointTowards, sub } from '#geometry/base/vec.ts'
import { LEFT, levelEnd, RIGHT, type Side, tailSide } from '../leaders/levelTail.ts'
import { type BesideLine, textBesideLine } from '../leaders/textPlaces.ts'

/** Stored, so they stay as they are. */
export const StandPipeDimensionStyleEnum = {
  leadWire1: 'leadWire1',
  circular: 'circular',
  leadWire2: 'leadWire2',
  leadWire3: 'leadWire3',
  pipeDiameter: 'pipeDiameter',
  numberAndPipeDiameter: 'numberAndPipeDiameter',
} as const
export type StandPipeDimensionStyle = keyof typeof StandPipeDimensionStyleEnum

export interface StandpipeLabelProps {
  /** At the middle of the standpipe. */
  startPoint: Point
  turnPoint: Point
  /** Of the level line that carries the texts. */
  endPoint: Point
  dimensionType: StandPipeDimensionStyle
  /** On paper. */
  fontHeight: number
  /** From the line to the texts, in tenths of their height. */
  distanceToPipe: number
  drawingRatio: number
  drawingRotate: number
  /** The line is as long as its text, not as it was dragged. */
  isAdjustTextBaselineLength: boolean
  textColor: string
  textStyleId?: string
  /** Of the third style. */
  alignment?: 'start' | 'middle' | 'end'
  /** In front of the number, such as "2#-JL". */
  dimensionPrefix: string
  standpipeNumber: string
  pipeDiameter: number
  /** In place of the diameter where one number doesn't tell the size. */
  pipeDim?: string
  standPipeId?: string
}

export type Writing = 'number' | 'size'

const written: Record<StandPipeDimensionStyle, readonly Writing[]> = {
  leadWire1: ['number'],
  leadWire2: ['number'],
  leadWire3: ['number'],
  circular: ['number'],
  pipeDiameter: ['size'],
  numberAndPipeDiameter: ['number', 'size'],
}
/** In the order of its texts. */
export const writingsOf = ({ dimensionType }: StandpipeLabelProps): readonly Writing[] => written[dimensionType] ?? []

export function textOf(props: StandpipeLabelProps, writing: Writing): string {
  const { dimensionPrefix, standpipeNumber, pipeDiameter, pipeDim } = props
  if (writing === 'size') return pipeDim || `DN${pipeDiameter}`
  return [dimensionPrefix, standpipeNumber].filter(Boolean).join('-')
}

/** What a text that was written anew says. */
export function readText(props: StandpipeLabelProps, writing: Writing, text: string): Partial<StandpipeLabelProps> {
  const typed = text.trim()
  if (writing === 'size') {
    if (props.pipeDim) return { pipeDim: typed }
    const pipeDiameter = Number(/\d+(?:\.\d+)?/.exec(typed)?.[0])
    return pipeDiameter > 0 ? { pipeDiameter } : {}
  }
  const at = typed.lastIndexOf('-')
  if (at < 0) return { standpipeNumber: typed, ...(props.dimensionPrefix && { dimensionPrefix: '' }) }
  return { dimensionPrefix: typed.slice(0, at), standpipeNumber: typed.slice(at + 1) }
}

/** The line points away from the standpipe. */
export const sideAway = ({ startPoint, turnPoint, drawingRotate }: StandpipeLabelProps): Side =>
  dot(sub(turnPoint, startPoint), unitAt(toRadian(drawingRotate))) >= -1e-6 ? RIGHT : LEFT

export type WidthOf = (record: TemplateRecord) => number

const textRecord = (props: StandpipeLabelProps, writing: Writing, place: object): TemplateRecord => ({
  ...{ typeName: ObjectNameEnum.MultiText, delta: deltaOf(textOf(props, writing)), color: props.textColor },
  ...{ fontSize: props.fontHeight * props.drawingRatio, fontFamily: 'simsun' },
  ...(props.textStyleId && { textStyleId: props.textStyleId }),
  ...place,
})

/** Where the line ends that is drawn: it is as long as its texts at least. */
export function shownEnd(props: StandpipeLabelProps, widthOf: WidthOf): Point {
  const { turnPoint, endPoint, drawingRotate } = props
  const place = { position: turnPoint, rotate: 0 }
  const widths = writingsOf(props).map((writing) => widthOf(textRecord(props, writing, place)))
  const length = props.isAdjustTextBaselineLength ? 0 : distance(turnPoint, endPoint)
  return levelEnd(turnPoint, Math.max(length, ...widths), tailSide(turnPoint, endPoint, drawingRotate), drawingRotate)
}

const wire = ({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): TemplateRecord => ({
  typeName: ObjectNameEnum.Line,
  ...{ x1, y1, x2, y2 },
})

/** The number in a circle at the end of the leader. */
function inCircle(props: StandpipeLabelProps, widthOf: WidthOf): TemplateRecord[] {
  const { startPoint, turnPoint: center, fontHeight, drawingRatio, drawingRotate: rotate } = props
  const text = textRecord(props, 'number', { position: center, rotate, alignment: 'middle', verticalMode: 2 })
  const radius = Math.max(widthOf(text) / 2 + 0.3 * fontHeight * drawingRatio, fontHeight * drawingRatio)
  const circle = { typeName: ObjectNameEnum.Circle, cx: center.x, cy: center.y, radius }
  const isOutside = distance(startPoint, center) > radius
  return [...(isOutside ? [wire(startPoint, pointTowards(center, startPoint, radius))] : []), circle, text]
}

export function labelRecords(props: StandpipeLabelProps, widthOf: WidthOf): TemplateRecord[] {
  const { startPoint, turnPoint, endPoint, dimensionType, drawingRotate, fontHeight, drawingRatio } = props
  if (dimensionType === 'circular') return inCircle(props, widthOf)
  const end = shownEnd(props, widthOf)
  const isLeft = tailSide(turnPoint, endPoint, drawingRotate) === LEFT
  const [from, to] = isLeft ? [end, turnPoint] : [turnPoint, end]
  const gap = props.distanceToPipe * fontHeight * 0.1 * drawingRatio
  const at: BesideLine['at'] = (dimensionType === 'leadWire3' && props.alignment) || (isLeft ? 'start' : 'end')
  const texts = writingsOf(props).map((writing, i) =>
    textRecord(props, writing, textBesideLine(from, to, { at, gap, isBelow: i > 0 })),
  )
  const angle = directionAngle(turnPoint, startPoint)
  const arrow =
    dimensionType === 'leadWire2'
      ? arrowRecords('closedFilled', { tip: startPoint, angle, size: 0.7 * fontHeight * drawingRatio })
      : []
  return [
    wire(startPoint, turnPoint),
    wire(turnPoint, end),
    ...arrow.map(({ typeName, attrs }) => ({ ...attrs, typeName })),
    ...texts,
  ]
}
