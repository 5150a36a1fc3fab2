import { ObjectNameEnum } from '#common/objectTypes.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { footRatio } from '#geometry/line/lineMath.ts'
import { arcDimension } from '../arc/arc.ts'
import { jogged } from '../jogged/jogged.ts'
import type { DimensionKind } from '../kind.ts'
import { aligned, rotated } from '../linear.ts'
import type { CurveType } from '../pickCurve.ts'
import { diametric, radial } from '../radial/radial.ts'

const { Arc, Circle, Line } = ObjectNameEnum

/** Whether a point lies between the perpendiculars at the ends of a segment. */
export function isPointInRegion(x1: number, y1: number, x2: number, y2: number, x: number, y: number): boolean {
  const ratio = footRatio({ x: x1, y: y1 }, { x: x2, y: y2 }, { x, y })
  return ratio > 0 && ratio < 1
}

/** Beside a slanted line it is measured along it, beyond its ends level or upright. */
const linear: DimensionKind = {
  ...aligned,
  build(points, style, pointer) {
    const { curve } = points[0] ?? {}
    if (curve?.typeName !== Line) return undefined
    const { x1, y1, x2, y2 } = curve
    const way: Point = rotateVector({ x: x2 - x1, y: y2 - y1 }, -style.axis)
    const isStraight = numberEqual(way.x, 0) || numberEqual(way.y, 0)
    const isBeside = isStraight || isPointInRegion(x1, y1, x2, y2, pointer.point.x, pointer.point.y)
    return (isBeside ? aligned : rotated).build(points, style, pointer)
  },
}

/** What can be measured of a curve, with the words that choose it. */
export const dimensionMap = {
  linear: { kind: linear, i18n: 'word.length', abbreviation: 'L' },
  aligned: { kind: aligned, i18n: 'noun.dimension.aligned', abbreviation: 'AL' },
  rotated: { kind: rotated, i18n: 'noun.dimension.rotated', abbreviation: 'H' },
  radial: { kind: radial, i18n: 'word.radius', abbreviation: 'R' },
  diametric: { kind: diametric, i18n: 'word.diameter', abbreviation: 'D' },
  arcLength: { kind: arcDimension, i18n: 'noun.dimension.arcLength', abbreviation: 'L' },
  jogged: { kind: jogged, i18n: 'noun.dimension.jogged', abbreviation: 'J' },
} satisfies Record<string, { kind: DimensionKind; i18n: string; abbreviation: string }>
export type KindName = keyof typeof dimensionMap

/** The first one is offered until somebody chooses another. */
export const edgeMap: Readonly<Record<CurveType, readonly KindName[]>> = {
  [Line]: ['linear', 'aligned', 'rotated'],
  [Arc]: ['radial', 'diametric', 'arcLength', 'jogged'],
  [Circle]: ['diametric', 'radial', 'jogged'],
}
