import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import { GeoAlignedDimension, GeoRotatedDimension } from '#database/entities/dimension/geoLinear.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, leftNormal, negate, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import type { Answer, DimensionKind, DimensionStep, NewDimensionStyle } from './kind.ts'
import type { CurveRecord } from './pickCurve.ts'

const { AlignedDimension, Arc, Line, RotatedDimension } = ObjectNameEnum

const object: DimensionStep = { ask: 'cmd.dimension.lineOrArc', picks: [Line, Arc] }
const first: DimensionStep = { ask: 'cmd.leadDimension.specifyFirst', otherwise: object }
const second: DimensionStep = { ask: 'cmd.dimension.extensionLineOrigin.second' }
export const place: DimensionStep = { ask: 'cmd.dimension.dimensionLinePosition', isPlacing: true }

/** Of what is round, where the pointer often lies on the curve itself. */
export const placeOnCurve: DimensionStep = { ...place, isOnCurve: true }

const next: DimensionKind['next'] = ([start, ...more]) => {
  if (!start) return first
  if (!start.curve && !more.length) return second
  return more.length > (start.curve ? 0 : 1) ? undefined : place
}

export function endsOf(curve: CurveRecord): [Point, Point] | undefined {
  if (curve.typeName === Line)
    return [
      { x: curve.x1, y: curve.y1 },
      { x: curve.x2, y: curve.y2 },
    ]
  return curve.typeName === Arc ? [curve.start, curve.end] : undefined
}

/** The measured points, once both are known. */
function measured([start, end]: readonly Answer[]): [Point, Point] | undefined {
  const ends = start?.curve ? endsOf(start.curve) : start && end && ([start.point, end.point] as [Point, Point])
  return ends && !samePoint(...ends) ? ends : undefined
}

/** Styles may leave the place of the text to whoever draws. */
export const textAt = (style: NewDimensionStyle, typeName: string, textPt: Point) =>
  style.infoOf(typeName).getFit().dimupt ? { textPt, defaultTextPt: false } : {}

/** Lengths count from the measured point, square to the dimension line. */
const baseOf: DimensionKind['baseOf'] = ({ linePoint2, dimLinePoint }: any, pointer) =>
  add(pointer, sub(linePoint2, dimLinePoint))

const isUp = ({ x, y }: Point) => (Math.abs(y) > DEFAULT_TOL ? y > 0 : x < 0)

/** Between two points, along them. */
export const aligned: DimensionKind = {
  commitName: 'AlignedDimensionCmd',
  next,
  baseOf,
  usualSide(points) {
    const ends = measured(points)
    const side = ends && leftNormal(sub(ends[1], ends[0]))
    return side && (isUp(side) ? side : negate(side))
  },
  build(points, style, { point }) {
    const ends = measured(points)
    if (!ends) return undefined
    const [linePoint1, linePoint2] = ends
    const dimLinePoint = GeoAlignedDimension.getDimLinePoint(linePoint1, linePoint2, point)
    return {
      typeName: AlignedDimension,
      linePoint1,
      linePoint2,
      dimLinePoint,
      ...textAt(style, AlignedDimension, point),
    }
  },
}

/** Between two points, level or upright in the user's coordinate system: the pointer says which. */
export const rotated: DimensionKind = {
  commitName: 'RotatedDimensionCmd',
  next,
  baseOf,
  /** Away from the other end, so that the width is measured; of what is upright the height, on the left. */
  usualSide(points, axis) {
    const ends = measured(points)
    if (!ends) return undefined
    const { x, y } = rotateVector(sub(ends[1], ends[0]), -axis)
    return rotateVector(numberEqual(x, 0) ? { x: -1, y: 0 } : { x: 0, y: y < -DEFAULT_TOL ? -1 : 1 }, axis)
  },
  build(points, style, { point }) {
    const ends = measured(points)
    if (!ends) return undefined
    const [linePoint1, linePoint2] = ends
    const [start, end, cursor] = [linePoint1, linePoint2, point].map((p) => rotateVector(p, -style.axis))
    const at = GeoRotatedDimension.getDimLinePoint(start, end, cursor)
    const isUpright = at.y === end.y && (at.x !== end.x || numberEqual(start.x, end.x))
    const dimLinePoint = rotateVector(at, style.axis)
    const rotation = style.axis + (isUpright ? Math.PI / 2 : 0)
    return {
      typeName: RotatedDimension,
      linePoint1,
      linePoint2,
      dimLinePoint,
      rotation,
      ...textAt(style, RotatedDimension, point),
    }
  },
}
