import { toDegree, toRadian } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import {
  add,
  along,
  distance,
  leftNormal,
  midPoint,
  rotateVector,
  samePoint,
  sub,
  transform,
  unit,
} from '#geometry/base/vec.ts'
import { footRatio } from '#geometry/line/lineMath.ts'
import { type Axis, type End, isArc, pointOn, positionOn, travelAt } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { readable } from '#plugins/shared/labels/lineLabel.ts'
import { newEnds, wayBack } from '#plugins/shared/lines/labelled.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { curveOf, defaultPipe, type PipeLabel, ratioOf, type WaterPipeProps } from './props.ts'

/** Half the line that shows the flow, on a drawing of 1:100. */
const FLOW_REACH = 1000

/** Along the pipe, from its tail to its arrow, and beyond the ends of a short one. */
export function flowLine(props: WaterPipeProps): Point[] {
  const axis = curveOf(props)
  const chord = midPoint(axis.start, axis.end)
  const middle = isArc(axis) ? pointOn(axis, 0.5) : chord
  const reach = (FLOW_REACH * ratioOf(props)) / 100
  const way = unit(sub(axis.end, axis.start))
  return [along(middle, way, -reach), along(middle, way, reach)]
}

export const labelText = ({ prefix, diameter }: WaterPipeProps): string => `${prefix || 'DN'}${diameter}`

/** Those of older pipes are meant for 1:100, whatever they were drawn for. */
export const letterHeight = (props: WaterPipeProps): number =>
  props.diameterTxtH === defaultPipe.diameterTxtH ? (props.diameterTxtH * ratioOf(props)) / 100 : props.diameterTxtH

/** On paper, so that it keeps clear of the letters in the line. */
const AIR = 1

/** Beside the middle of the pipe, to the left of its direction. */
export function labelBeside(props: WaterPipeProps, label: Partial<PipeLabel> = {}): PipeLabel {
  const [from, to] = flowLine(props)
  const { x, y } = sub(to, from)
  const away = (label.fontSize ?? letterHeight(props)) + props.disToBaseLine + AIR * ratioOf(props)
  return {
    ...label,
    position: along(midPoint(from, to), leftNormal(unit({ x, y })), away),
    rotate: readable(toDegree(Math.atan2(y, x)), label.layout),
    delta: deltaOf(labelText(props)),
  }
}

/** Older ones don't say in which system they are read, but those that stand on their head were written in a turned one. */
const layoutOf = ({ layout, rotate }: PipeLabel): number =>
  layout ?? (Math.abs(Math.sin(toRadian(readable(rotate) - rotate) / 2)) < 0.5 ? 0 : 180)

/** Keeps its place along the pipe and its distance from it when an end of the pipe is dragged. */
export function followedLabel(label: PipeLabel, former: Axis, now: Axis): PipeLabel {
  if (isArc(former) || isArc(now) || distance(now.start, now.end) < 1e-6 || distance(former.start, former.end) < 1e-6)
    return label
  const at = footRatio(former.start, former.end, label.position)
  const [v, w] = [sub(former.end, former.start), sub(now.end, now.start)]
  const turn = Math.atan2(w.y, w.x) - Math.atan2(v.y, v.x)
  const aside = rotateVector(sub(label.position, along(former.start, v, at)), turn)
  return {
    ...label,
    position: add(along(now.start, w, at), aside),
    rotate: readable(label.rotate + toDegree(turn), layoutOf(label)),
  }
}

/** Of a letter, relative to its height. */
export const LETTER_WIDTH = 0.7

/**
 * The label of a pipe that was cut or goes on in its line: it keeps its distance, and moves along when it would reach beyond
 * an end, where another pipe may run. A pipe that was pushed aside gets it at its middle.
 */
export function labelAlong(label: PipeLabel, props: WaterPipeProps, former: Axis): PipeLabel {
  const now = curveOf(props)
  const { position } = label
  const away = (axis: Axis) => distance(position, pointOn(axis, positionOn(axis, position)))
  if (Math.abs(away(former) - away(now)) >= 1) return labelBeside(props, label)
  const [at, length] = [positionOn(now, position), now.getLength()]
  const half = (labelText(props).length * LETTER_WIDTH * (label.fontSize ?? letterHeight(props))) / 2
  const by = wayBack([at * length - half, at * length + half], at * length, length, newEnds(former, now))
  const isStill = !by || (at >= 0 && at <= 1 && reachesOver(former, position, half, by > 0 ? 'start' : 'end'))
  if (isStill) return label
  return isArc(now)
    ? labelBeside(props, label)
    : { ...label, position: add(position, sub(pointOn(now, at + by / length), pointOn(now, at))) }
}

/** Whether somebody has put it at that end already. */
function reachesOver(axis: Axis, point: Point, half: number, end: End): boolean {
  const at = positionOn(axis, point) * axis.getLength()
  return (end === 'start' ? at : axis.getLength() - at) < half - JOINT
}

/** Writing keeps its size, and with it its distance from the pipe, and stays readable, also in a mirror. */
export function movedLabel(label: PipeLabel, tf: MatrixRecord, former: Axis): PipeLabel {
  const way = rotateVector({ x: 1, y: 0 }, toRadian(label.rotate))
  const { x, y } = sub(transform(way, tf), transform({ x: 0, y: 0 }, tf))
  const foot = pointOn(former, positionOn(former, label.position))
  const [moved, to] = [label.position, foot].map((point) => transform(point, tf))
  // One that stands in the line of its pipe goes on standing there.
  const position = samePoint(moved, to) ? to : along(to, unit(sub(moved, to)), distance(foot, label.position))
  return { ...label, position, rotate: readable(toDegree(Math.atan2(y, x)), layoutOf(label)) }
}

/** Labels in the line of their pipe have lost their place in some older drawings, when that was moved. */
export function placedLabel(label: PipeLabel, props: WaterPipeProps): PipeLabel {
  const { position, rotate } = label
  if ([position?.x, position?.y, rotate].every(Number.isFinite)) return label
  const axis = curveOf(props)
  const middle = pointOn(axis, 0.5)
  const { x, y } = travelAt(axis, middle)
  return { ...label, position: middle, rotate: readable(toDegree(Math.atan2(y, x)), label.layout) }
}
