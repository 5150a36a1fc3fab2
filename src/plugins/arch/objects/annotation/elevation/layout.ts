import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, mul, rotateVector, sub } from '#geometry/base/vec.ts'
import type { TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { ELEVATION_TYPE, type ElevationAttrs, hasTextLine } from './elevationProps.ts'

/** Where the parts of an elevation mark stand, in its own frame: base point at the origin, lengths on paper. */

const BOTTOM_BORDER = 6
const VERTICAL_DIST = 3
const RADIUS = 0.75
const TEXT_LINE_MIN = 3
const CROSS_REACH = 1.25

export const toDrawing = ({ position, drawingRatio, drawingRotate }: ElevationAttrs, point: Point): Point =>
  add(position, mul(rotateVector(point, toRadian(drawingRotate)), drawingRatio))
export const toOwnFrame = ({ position, drawingRatio, drawingRotate }: ElevationAttrs, point: Point): Point =>
  mul(rotateVector(sub(point, position), -toRadian(drawingRotate)), 1 / drawingRatio)

const p = (x: number, y: number): Point => ({ x, y })

/** Half of the upper edge, height, radius of the dot, and reach of the cross. */
export const sizesOf = ({ symbolScale }: ElevationAttrs) => ({
  half: (BOTTOM_BORDER / 2) * symbolScale,
  height: VERTICAL_DIST * symbolScale,
  radius: RADIUS * symbolScale,
  reach: CROSS_REACH * symbolScale,
})

/** Below the level everything is upside down, on the left it is turned over. */
const signs = ({ backwards, upsideDown }: ElevationAttrs) => ({ side: backwards ? -1 : 1, up: upsideDown ? -1 : 1 })

/** Upper left and upper right corner, and the tip. */
export function triangle(attrs: ElevationAttrs): [Point, Point, Point] {
  const { half, height } = sizesOf(attrs)
  const y = height * signs(attrs).up
  return [p(-half, y), p(half, y), p(0, 0)]
}

/** A plus sign, clockwise from the upper left corner of its upper arm. */
export function crossOutline(reach: number): Point[] {
  const arm = reach / 5
  const quarter = [p(-arm, reach), p(arm, reach), p(arm, arm)]
  // Each arm is the last one turned by a quarter.
  return [0, 1, 2, 3].flatMap((turns) =>
    quarter.map((point) => {
      let { x, y } = point
      for (let i = 0; i < turns; i++) [x, y] = [y, -x]
      return p(x + 0, y + 0)
    }),
  )
}

const isUnderlined = ({ type, name }: ElevationAttrs) =>
  name === 'general' && type === ELEVATION_TYPE.UNDERLINE_TRIANGLE
export const hasLead = ({ type, lead }: ElevationAttrs): boolean => lead ?? type === ELEVATION_TYPE.LEAD
export const hasBaseLine = ({ type, baseLine }: ElevationAttrs): boolean => baseLine ?? type === ELEVATION_TYPE.BASELINE

/** From the symbol to the far end of the texts. */
export function textLine(attrs: ElevationAttrs): [Point, Point] {
  const { side, up } = signs(attrs)
  const { half, height } = sizesOf(attrs)
  const isLead = hasLead(attrs)
  const [start, y] = isUnderlined(attrs) ? [-half, 0] : [isLead ? 0 : half, up * (isLead ? attrs.leadLineDist : height)]
  return [p(start * side, y), p(attrs.textLineDist * side, y)]
}

export function baseLine(attrs: ElevationAttrs): [Point, Point] {
  const { side } = signs(attrs)
  return [p(sizesOf(attrs).half * side, 0), p(-attrs.baseLineDist * side, 0)]
}
export const leadLine = (attrs: ElevationAttrs): [Point, Point] => [
  p(0, sizesOf(attrs).height * signs(attrs).up),
  textLine(attrs)[0],
]

// ----- texts -----

/** Widths of the elevations and of the storeys' names, and by how much the latter stand lower. */
export interface TextSizes {
  elevation: number
  floor: number
  drop?: number
}

const gapOf = ({ fontSize }: ElevationAttrs) => fontSize / 4
const widthOf = (attrs: ElevationAttrs, { elevation, floor }: TextSizes) =>
  elevation + (floor ? gapOf(attrs) + floor : 0)

/** No text is longer than its line. */
export const lineReach = (attrs: ElevationAttrs, texts: TextSizes): number =>
  Math.max(attrs.textLineDist, sizesOf(attrs).half + widthOf(attrs, texts))

export const usualReach = (attrs: ElevationAttrs, elevation: number): number =>
  elevation + TEXT_LINE_MIN * attrs.symbolScale

type Anchor = Required<Pick<TextPlace, 'alignment' | 'verticalMode'>>

export function anchorOf(attrs: ElevationAttrs): Anchor {
  const { backwards, upsideDown, textCenter, textAlign, type } = attrs
  const [near, far] = backwards ? (['end', 'start'] as const) : (['start', 'end'] as const)
  const isBelow = upsideDown !== (type === ELEVATION_TYPE.UNDERLINE_TRIANGLE)
  const alignment = hasTextLine(attrs) ? (textAlign ? far : near) : textCenter ? 'middle' : far
  return { alignment, verticalMode: isBelow ? 3 : 1 }
}

/** Where the left edge of the texts is, and the level on which they stand. */
function corner(attrs: ElevationAttrs, texts: TextSizes): Point {
  const { side, up } = signs(attrs)
  const { height, radius, reach } = sizesOf(attrs)
  const [gap, width] = [attrs.distFactor * attrs.fontSize, widthOf(attrs, texts)]
  if (hasTextLine(attrs)) {
    const end = lineReach(attrs, texts)
    return p(side > 0 ? end - width : -end, textLine(attrs)[0].y + (anchorOf(attrs).verticalMode === 3 ? -gap : gap))
  }
  const isPoint = attrs.type === ELEVATION_TYPE.DOT || attrs.type === ELEVATION_TYPE.CROSS
  const size = attrs.type === ELEVATION_TYPE.DOT ? radius : reach
  if (attrs.textCenter) return p(-texts.elevation / 2, up * ((isPoint ? size : height) + gap))
  const near = (isPoint ? size : height) + gap
  return p(side > 0 ? near : -near - width, up * (isPoint ? gap : height / 2))
}

const share = { start: 0, middle: 0.5, end: 1 } as const

/** Elevations, and the names of the storeys on their right. */
export function textPlaces(attrs: ElevationAttrs, texts: TextSizes): [TextPlace, TextPlace] {
  const { x, y } = corner(attrs, texts)
  const anchor = anchorOf(attrs)
  const { drawingRotate: rotate } = attrs
  const floor = p(x + texts.elevation + gapOf(attrs), y - (anchor.verticalMode === 1 ? (texts.drop ?? 0) : 0))
  return [
    { position: toDrawing(attrs, p(x + share[anchor.alignment] * texts.elevation, y)), rotate, ...anchor },
    { position: toDrawing(attrs, floor), rotate, ...anchor, alignment: 'start' },
  ]
}
