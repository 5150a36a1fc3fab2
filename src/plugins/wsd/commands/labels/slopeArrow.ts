import { unitAt } from '#geometry/base/angle.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { along, dot, leftNormal, negate, sub } from '#geometry/base/vec.ts'
import { pointOn, travelAt } from '#plugins/shared/joints/axis.ts'
import { readable } from '#plugins/shared/labels/lineLabel.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import type { PipeSlopeParams } from '../../panels/pipes/slopeFields.ts'

/** Of its letters, from the pipe to the arrow. */
const BESIDE = 1.5
/** Below a pipe its text stands between the two. */
const BELOW = 2
/** An arrow on the pipe itself is hardly more than its head. */
const HEAD_ONLY = 2

interface Pointed {
  /** Where the label belongs; without one beside the middle. */
  foot?: Point
  /** Says on which side it stands, and where it points. */
  pointer?: Point
  ratio: number
  layout: number
}

type Look = Pick<PipeSlopeParams, 'waterFlowDir' | 'arrowOnline' | 'arrowLength' | 'LabelHeight'>

/** The path of the arrow. Without a pointer it runs down the slope, above the pipe as one reads it. */
export function slopeArrow(pipe: DbWaterPipe, look: Look, { foot, pointer, ratio, layout }: Pointed): PolylineItem[] {
  const { axis, elevation, endElevation } = pipe
  const at = foot ?? pointOn(axis, 0.5)
  const travel = travelAt(axis, at)
  const isOnPipe = look.waterFlowDir && look.arrowOnline
  const isForwards = pointer ? dot(sub(pointer, at), travel) >= 0 : elevation >= endElevation
  const way = isForwards ? travel : negate(travel)
  const turn = (readable((Math.atan2(travel.y, travel.x) * 180) / Math.PI, layout) * Math.PI) / 180
  const up = leftNormal(unitAt(turn))
  const isAbove = !pointer || dot(sub(pointer, at), up) >= 0
  const away = isOnPipe ? 0 : (isAbove ? BESIDE : -BELOW) * look.LabelHeight * ratio
  const middle = along(at, up, away)
  const half = (isOnPipe ? HEAD_ONLY : look.arrowLength * ratio) / 2
  const ends = { startPoint: along(middle, way, -half), endPoint: along(middle, way, half) }
  return [{ type: 'line', ...ends, startWidth: 0, endWidth: 0 }]
}

/** The first number in a text, such as 0.003 in "i = 0.003"; nothing when there is none. */
export const getMultitextNum = (text: string): string | undefined => /\d+\.?\d*|\.\d+/.exec(text)?.[0]
