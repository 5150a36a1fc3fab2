import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { lineStroke } from '#plugins/shared/fittings/outline.ts'
import { toPlLine } from '../ducts/look.ts'
import type { ValvePlace } from '../valves/content.ts'
import type { FanProps } from './fan.ts'

/** How wide the duct is at a mouth; without one as wide as the fan. */
export const widthAt = ({ ends, width }: FanProps, port: number): number =>
  (ends[port]?.airDuctId && ends[port].width) || width

/** From the middle of the fan to its mouth at a duct so wide. */
export const reachOf = ({ length, SoftConnection, reducing, width }: FanProps, ductWidth: number): number =>
  length / 2 + SoftConnection + (ductWidth === width ? 0 : reducing)

/**
 * The walls of the duct through the fan, and at both ends those of the reducer. `isMirrored` is its symbol, left to right;
 * `parentId` is where it lies.
 */
export function fanLines(
  drawing: DbDrawing,
  props: FanProps,
  { position, rotate }: ValvePlace,
  isMirrored: boolean,
  layerId?: string,
  parentId?: string,
): ObjectAttrs[] {
  const { length, width, SoftConnection, airDuctWithSideLine } = props
  const angle = toRadian(rotate)
  const stroke = (x1: number, y1: number, x2: number, y2: number) =>
    lineStroke(
      add(position, rotateVector({ x: x1, y: y1 }, angle)),
      add(position, rotateVector({ x: x2, y: y2 }, angle)),
    )
  const sides = [1, -1]
  const walls = sides.map((side) => stroke(-length / 2, (side * width) / 2, length / 2, (side * width) / 2))
  const reducers = [0, 1].flatMap((port) => {
    const out = (port === 0) === isMirrored ? 1 : -1
    const ductWidth = widthAt(props, port)
    const [from, to] = [length / 2 + SoftConnection, reachOf(props, ductWidth)]
    return [
      ...sides.map((side) => stroke(out * from, (side * width) / 2, out * to, (side * ductWidth) / 2)),
      stroke(out * from, width / 2, out * from, -width / 2),
    ].map((line) => ({ ...line, visibility: ductWidth !== width }))
  })
  const strokes = [...walls.map((wall) => ({ ...wall, visibility: airDuctWithSideLine })), ...reducers]
  return toPlLine(strokes, layerId, props.system, drawing, parentId).map((line) => ({ ...line, layerId }))
}
