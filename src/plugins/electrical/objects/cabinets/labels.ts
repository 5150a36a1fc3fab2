import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import { GeoText } from '#database/entities/text/readableAngle.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'

export interface CabinetProps {
  number: string
  /** A key of `TYPE_TEXT`. */
  type: string
  showNumberText: boolean
  showType: boolean
  fontSize: number
  widthHeightRatio: number
  length: number
  thickness: number
  height: number
  /** Of its bottom, in metres. */
  elevation: number
  /** Of its outline. */
  lineWidth: number
  /** By how much the axes were turned in which it was drawn, and its labels are read; degrees. */
  layout?: number
}

/** What the type label says. */
export const TYPE_TEXT: Readonly<Record<string, string>> = {
  AL: '照明箱',
  AP: '动力箱',
  AT: '双电源',
  AC: '控制箱',
  AW: '计量箱',
}

/** In the order of its children. */
export const LABELS = ['number', 'type'] as const
export const NUMBER = 0
export const TYPE = 1

/** Millimetres on paper. */
const GAP = 0.5
const LINE_GAP = 1

/** How deep its front is, behind which a line runs. */
export const frontOf = (thickness: number): number => Math.min(thickness / 6, 100)

/** How wide letters are, in heights. */
const WIDE = { han: 1.2, other: 1 }
const NARROWEST = 0.4

/** Cabinets stand side by side: what is wider than its own is written narrower, as far as it can be read. */
export function narrowed(text: string, { length, fontSize, widthHeightRatio }: CabinetProps): number {
  const width = [...text].reduce((sum, sign) => sum + (/\p{Script=Han}/u.test(sign) ? WIDE.han : WIDE.other), 0)
  return Math.min(widthHeightRatio, Math.max(NARROWEST, (0.95 * length) / (width * fontSize)))
}

/** Letters in its middle need room, clear of that line. */
const holdsNumber = ({ thickness, fontSize }: CabinetProps): boolean => thickness - 2 * frontOf(thickness) >= fontSize

/** From the middle of a cabinet that isn't turned: the number in it or in front of it, the type in front. */
function offsetOf(props: CabinetProps, index: number, scale: number): Point {
  const { thickness, fontSize } = props
  const inFront = thickness / 2 + GAP * scale
  const line = fontSize + LINE_GAP * scale
  const isInside = holdsNumber(props)
  if (index === NUMBER) return { x: 0, y: isInside ? 0 : inFront }
  return { x: 0, y: Math.max(line, inFront + (isInside ? 0 : line)) }
}

export interface LabelPlace {
  position: Point
  /** Degrees. */
  direction: number
  verticalMode: VerticalMode
}

/** Where it is read. */
export interface LabelSpace {
  /** Of the view. */
  twistAngle?: number
  /** How large a millimetre of paper is there. */
  scale: number
}

/** How a label stands by itself. Letters are upright for whoever sees the drawing, and stay on their side of the cabinet. */
export function labelPlace(
  props: CabinetProps,
  { position, rotate }: { position: Point; rotate: number },
  index: number,
  { twistAngle = 0, scale }: LabelSpace,
): LabelPlace {
  const turn = props.layout ?? toDegree(twistAngle)
  const direction = normalizeDegrees(GeoText.handleReversal(rotate - turn) + turn)
  const isOver = Math.round(normalizeDegrees(direction - rotate)) === 180
  const outside = isOver ? VerticalMode.top : VerticalMode.bottom
  return {
    position: add(position, rotateVector(offsetOf(props, index, scale), toRadian(rotate))),
    direction,
    verticalMode: index === NUMBER && holdsNumber(props) ? VerticalMode.middle : outside,
  }
}
