/*
 * Works out the drawing of a well's label: a leader from the well to a turn, a level line from
 * there, and the texts above and below that line. The chosen type picks the texts; their widest
 * width can set the length of the level line through getEndPoint, and wellDimensionRecords then
 * turns start, turn and end into line and text records. Sizes given on paper become drawing units
 * through drawingRatio. Nothing is kept between calls, and measuring is left to a function that
 * the caller hands in.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { textBesideLine } from '#plugins/shared/leaders/textPlaces.ts'

/** Stored as numbers. */
export const WellDimensionType = {
  TOP_BOTTOM: 0,
  TOP_BOTTOM_NUMBER: 1,
  BOTTOM: 2,
  NUMBER: 3,
  NUMBER_BOTTOM: 4,
} as const
export type WellDimensionType = (typeof WellDimensionType)[keyof typeof WellDimensionType]

export const wellTextNames = ['topElevation', 'bottomElevation', 'serialNumber'] as const
export type WellText = (typeof wellTextNames)[number]

export interface WellDimensionProps {
  /**
   * In the same coordinates as the start, not relative to it: wellDimensionRecords subtracts the
   * start from both.
   */
  turnPoint: Point
  /** Of the level line that carries the texts; without it as far away as they need. */
  endPoint?: Point | null
  type: WellDimensionType
  topElevation: string
  bottomElevation: string
  serialNumber: string
  /** Its well. */
  wellId?: string
  /** Those that are the well's own; the others were typed. */
  followed?: WellText[]
  drawingRatio: number
  /** On paper. */
  textHeight: number
  textStyleId?: string
  textColor: string
  alignment: 'start' | 'middle' | 'end'
  /** On paper. */
  distanceToBaseline: number
}

/** What stands on the level line, the lowest first, and what below it. */
export function getUpTextAndDownText(props: WellDimensionProps): { up: string[]; down?: string } {
  const { type, topElevation: top, bottomElevation: bottom, serialNumber: number } = props
  if (type === WellDimensionType.BOTTOM) return { up: [bottom] }
  if (type === WellDimensionType.NUMBER) return { up: [number] }
  if (type === WellDimensionType.NUMBER_BOTTOM) return { up: [number], down: bottom }
  // TOP_BOTTOM and TOP_BOTTOM_NUMBER end here, and so would an unknown number, which shows top and
  // bottom.
  return { up: type === WellDimensionType.TOP_BOTTOM_NUMBER ? [top, number] : [top], down: bottom }
}

/** The line runs away from the well. */
export const getEndPoint = (start: Point, turn: Point, length: number): Point => ({
  x: turn.x < start.x ? turn.x - length : turn.x + length,
  y: turn.y,
})

const textRecord = (props: WellDimensionProps, content: string, place: object): TemplateRecord => ({
  ...{ typeName: ObjectNameEnum.MultiText, delta: deltaOf(content), color: props.textColor },
  ...{ fontSize: props.textHeight * props.drawingRatio, alignment: 'middle' },
  ...(props.textStyleId && { textStyleId: props.textStyleId }),
  ...place,
})

export type WidthOf = (record: TemplateRecord) => number

export function textWidth(props: WellDimensionProps, widthOf: WidthOf): number {
  const { up, down = '' } = getUpTextAndDownText(props)
  // Empty texts aren't measured; with none left the width is 0, and a fitted line ends at its
  // turn.
  const shown = [...up, down].filter(Boolean)
  return Math.max(0, ...shown.map((content) => widthOf(textRecord(props, content, { position: { x: 0, y: 0 } }))))
}

/** In the frame of the place at the well. */
export function wellDimensionRecords(start: Point, end: Point, props: WellDimensionProps): TemplateRecord[] {
  const [turn, last] = [props.turnPoint, end].map((point) => sub(point, start))
  // Ordered by x, so that the texts get the line from left to right even when it runs to the left.
  const [from, to] = turn.x <= last.x ? [turn, last] : [last, turn]
  const { up, down } = getUpTextAndDownText(props)
  const gap = props.distanceToBaseline * props.drawingRatio
  // One text and the gap under it: with a gap of 1, a height of 3.5 and a ratio of 100 that is 100
  // + 350 = 450, so a second text starts 550 above the line.
  const row = gap + props.textHeight * props.drawingRatio
  const at = props.alignment
  const wire = ({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): TemplateRecord => ({
    typeName: ObjectNameEnum.Line,
    ...{ x1, y1, x2, y2 },
  })
  // Empty texts go before the rows are counted, so a number without a top elevation takes the
  // lowest row.
  return [
    wire({ x: 0, y: 0 }, turn),
    wire(turn, last),
    ...up
      .filter(Boolean)
      .map((content, i) => textRecord(props, content, textBesideLine(from, to, { at, gap: gap + i * row }))),
    ...(down ? [textRecord(props, down, textBesideLine(from, to, { at, gap, isBelow: true }))] : []),
  ]
}
