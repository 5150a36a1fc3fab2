import { deltaText } from '#database/entities/text/delta.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, distance, dot, rotateAbout, sub, unit } from '#geometry/base/vec.ts'
import { draggedEnd } from '#plugins/shared/leaders/levelTail.ts'
import { archTextRecord, type ArchTextRecord } from '../../../shared/annotation/writings.ts'

/** Behind the end of the baseline, or on it. */
export const TextLocateEnum = { textOnEnd: 1, textOnline: 2 } as const

export interface MethodRow {
  delta: string
  /** On paper, like the width at which it is broken. */
  fontSize: number
  width?: number
  textStyleId?: string
  color?: string
}

export interface MethodProps {
  /** What is explained, where the leader turns, and the end of the level baseline. */
  points: Point[]
  /** The first one stands next to the baseline. */
  texts: MethodRow[]
  /** Further points on the leader's line. */
  dotPts?: Point[]
  dotSize: number
  /** From one row to the next, between the lines of a row, and from the baseline's point; in text heights. */
  sectionDistanceRatio: number
  rowDistanceRatio: number
  startDistanceRatio: number
  textLocate: number
  drawingRatio: number
  /** The angle along which the baseline lies, in degrees: that of the user's axes. */
  drawingRotate?: number
}

export const sectionDistanceRatio = 0.5
export const rowDistanceRatio = 0.6666
export const startDistanceRatio = 0.57

export type Measure = (record: ArchTextRecord) => { width: number; height: number }

/** Its start, its turn and the end of its baseline. Missing ones lie where the last one does. */
export const wholeLeader = (points: Point[]): Point[] =>
  points.length >= 3 ? points : [0, 1, 2].map((i) => points[i] ?? points.at(-1) ?? { x: 0, y: 0 })

/** A point as it lies when the baseline is level, and back. */
export const levelled = ({ points: [, turn], drawingRotate = 0 }: MethodProps, point: Point): Point =>
  drawingRotate ? rotateAbout(turn, point, -toRadian(drawingRotate)) : point
export const slanted = ({ points: [, turn], drawingRotate = 0 }: MethodProps, point: Point): Point =>
  drawingRotate ? rotateAbout(turn, point, toRadian(drawingRotate)) : point

/** Whether the rows stand above the baseline: away from what they explain. */
export const standsAbove = (props: MethodProps): boolean => props.points[1].y >= levelled(props, props.points[0]).y
export const runsRight = (props: MethodProps): boolean => levelled(props, props.points[2]).x >= props.points[1].x
const isOnLine = ({ textLocate }: MethodProps) => textLocate === TextLocateEnum.textOnline
export const heightOf = ({ texts, drawingRatio }: MethodProps): number => (texts[0]?.fontSize ?? 3.5) * drawingRatio

/** The rows are read from above, whichever of them is next to the baseline. */
export const getTextContents = (props: MethodProps): string => {
  const contents = props.texts.map(({ delta }) => deltaText(delta))
  return (standsAbove(props) ? contents.toReversed() : contents).join('\n')
}
/** When the baseline goes to the other side of what is explained, the rows still read as before. */
export const resorted = (before: MethodProps, now: MethodProps): MethodProps =>
  standsAbove(before) === standsAbove(now) ? now : { ...now, texts: now.texts.toReversed() }

export interface PlacedRow {
  record: ArchTextRecord
  /** On both sides and above, when the baseline is level. */
  left: number
  right: number
  top: number
  /** It ends at the baseline. */
  endsHere: boolean
}

export function placedRows(props: MethodProps, measure: Measure): PlacedRow[] {
  const { texts, drawingRatio, drawingRotate: rotate = 0 } = props
  const turn = props.points[1]
  const end = levelled(props, props.points[2])
  const size = heightOf(props)
  const gap = props.sectionDistanceRatio * size
  const [isAbove, isRight, onLine] = [standsAbove(props), runsRight(props), isOnLine(props)]
  const away = props.startDistanceRatio * size
  const x = onLine ? (isRight ? turn.x + away : end.x) : end.x + (isRight ? away : -away)
  const endsHere = !isRight && !onLine
  let edge: number | undefined
  return texts.map((row, i) => {
    const look = { fontSize: row.fontSize, textStyleId: row.textStyleId, color: row.color, drawingRatio }
    const lines = { width: row.width ?? 0, lineSpacingFactor: props.rowDistanceRatio, isMulti: true }
    const content = deltaText(row.delta)
    const textAlign = endsHere ? 'RIGHT' : 'LEFT'
    const at = (y: number) =>
      archTextRecord(
        { ...look, ...lines, content, textAlign, writing: `texts.${i}` },
        { position: slanted(props, { x, y }), rotate, alignment: endsHere ? 'end' : 'start', verticalMode: 3 },
      )
    const measured = measure(at(0))
    const height = measured.height || row.fontSize * drawingRatio
    // The first row behind the end stands on the level of the baseline.
    const first = onLine ? turn.y + (isAbove ? gap : -gap) : turn.y + (isAbove ? -height / 2 : height / 2)
    const near: number = edge === undefined ? first : edge + (isAbove ? gap : -gap)
    const top = isAbove ? near + height : near
    edge = isAbove ? top : top - height
    const width = row.width ? row.width * drawingRatio : measured.width
    const left = endsHere ? x - width : x
    return { record: at(top), left, right: left + width, top, endsHere }
  })
}

/** Where the leader begins: at the farthest dot beyond what is explained. */
export function outerEnd({ points: [start, turn], dotPts = [] }: MethodProps): Point {
  const beyond = dotPts.filter((point) => dot(sub(point, start), sub(turn, start)) < 0)
  return beyond.reduce((best, point) => (distance(point, start) > distance(best, start) ? point : best), start)
}

// ----- dragging -----

export function withStart(props: MethodProps, start: Point): MethodProps {
  const [, turn, end] = props.points
  const way = unit(sub(start, turn))
  const dotPts = props.dotPts?.map((point) => along(turn, way, distance(turn, point)))
  return resorted(props, { ...props, points: [start, turn, end], ...(dotPts && { dotPts }) })
}
export function withTurn(props: MethodProps, to: Point): MethodProps {
  const [start, turn, end] = props.points
  const [before, way] = [unit(sub(turn, start)), unit(sub(to, start))]
  const dotPts = props.dotPts?.map((point) => along(start, way, dot(sub(point, start), before)))
  const points = [start, to, add(end, sub(to, turn))]
  return resorted(props, { ...props, points, ...(dotPts && { dotPts }) })
}
export function withDot(props: MethodProps, index: number, to: Point): MethodProps {
  const [start, turn] = props.points
  const way = unit(sub(turn, start))
  return { ...props, dotPts: props.dotPts?.with(index, along(start, way, dot(sub(to, start), way))) }
}
export const withEnd = (props: MethodProps, to: Point): MethodProps => {
  const [start, turn] = props.points
  return { ...props, points: [start, turn, draggedEnd(turn, to, props.drawingRotate)] }
}

/** Rows never come nearer to the line than they stand at first. */
export function withRowsAt(props: MethodProps, to: Point): MethodProps {
  const turn = props.points[1]
  const end = levelled(props, props.points[2])
  const { x } = levelled(props, to)
  const isRight = runsRight(props)
  if (isOnLine(props) && !isRight) return x < turn.x ? withEnd(props, to) : props
  const away = isOnLine(props) ? x - turn.x : isRight ? x - end.x : end.x - x
  return { ...props, startDistanceRatio: Math.max(startDistanceRatio, away / heightOf(props)) }
}
