import { along, add, mul } from '#geometry/base/vec.ts'
import type { Point } from '#geometry/base/types.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import { HorizontalAttachType } from './style.ts'

/** Where text and landings of a multileader stand. Sizes are drawing units, the rotation is in radians. */

/** The text before it is turned. */
export interface TextBox {
  width: number
  height: number
  firstRow: number
  lastRow: number
}

export interface LeaderSizes {
  /** Between landing and text. */
  gap: number
  /** Of the landings on the left and on the right. */
  landings: readonly [number, number]
}

export interface Attachments {
  left: HorizontalAttachType
  right: HorizontalAttachType
  /** Leaders end above and below the text. */
  isVertical: boolean
}

/** The points that leaders end at and that grips stand on. */
export interface BasePoints {
  leftEnd: Point
  rightEnd: Point
  left: Point
  right: Point
  top: Point
  bottom: Point
  /** The upper left corner of the text. */
  corner: Point
}

const {
  TOP_OF_THE_FIRST_ROW,
  MIDDLE_OF_THE_FIRST_ROW,
  BOTTOM_OF_THE_FIRST_ROW,
  UNDERLINE_THE_FIRST_LINE,
  IN_THE_MIDDLE_OF_TEXT,
  THE_MIDDLE_OF_THE_LAST_ROW,
  THE_BOTTOM_OF_THE_LAST_LINE,
} = HorizontalAttachType
/** Between the letters and a line under them, relative to their height. */
const UNDERLINE_GAP = 0.2

/** How far below the top of the text a landing meets it. */
export function attachmentDepth(type: HorizontalAttachType, { height, firstRow, lastRow }: TextBox): number {
  switch (type) {
    case TOP_OF_THE_FIRST_ROW:
      return 0
    case MIDDLE_OF_THE_FIRST_ROW:
      return firstRow / 2
    case BOTTOM_OF_THE_FIRST_ROW:
      return firstRow
    case UNDERLINE_THE_FIRST_LINE:
      return firstRow * (1 + UNDERLINE_GAP)
    case IN_THE_MIDDLE_OF_TEXT:
      return height / 2
    case THE_MIDDLE_OF_THE_LAST_ROW:
      return height - lastRow / 2
    case THE_BOTTOM_OF_THE_LAST_LINE:
      return height
    default:
      return height + lastRow * UNDERLINE_GAP
  }
}

/** Which edge of the text stands at its position. */
export function verticalModeOf({ left, isVertical }: Attachments): VerticalMode {
  if (isVertical || left === IN_THE_MIDDLE_OF_TEXT) return VerticalMode.middle
  const isBelow = left > IN_THE_MIDDLE_OF_TEXT && left !== HorizontalAttachType.UNDERLINE_ALL_TEXT
  return isBelow ? VerticalMode.bottom : VerticalMode.top
}

const axes = (rotate: number) => {
  const way = { x: Math.cos(rotate), y: Math.sin(rotate) }
  return { way, up: { x: -way.y, y: way.x } }
}

/** All places, from the point where a landing on the left ends. */
export function basePoints(
  left: Point,
  rotate: number,
  box: TextBox,
  { gap, landings }: LeaderSizes,
  attachments: Attachments,
): BasePoints {
  const { way, up } = axes(rotate)
  const depth = (type: HorizontalAttachType) => (attachments.isVertical ? box.height / 2 : attachmentDepth(type, box))
  const at = (from: Point, x: number, y: number) => add(from, add(mul(way, x), mul(up, y)))
  const corner = at(left, gap, depth(attachments.left))
  const right = at(corner, box.width + gap, -depth(attachments.right))
  return {
    corner,
    left,
    right,
    leftEnd: along(left, way, -landings[0]),
    rightEnd: along(right, way, landings[1]),
    top: at(corner, box.width / 2, gap),
    bottom: at(corner, box.width / 2, -box.height - gap),
  }
}

/** The position of the text entity, by the edge that stands there. */
export function textPosition({ corner }: BasePoints, rotate: number, { height }: TextBox, mode: VerticalMode): Point {
  const { up } = axes(rotate)
  return along(corner, up, mode === VerticalMode.top ? 0 : mode === VerticalMode.middle ? -height / 2 : -height)
}
