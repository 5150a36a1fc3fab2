/*
 * Lists the fittings that can be built of a kind, with the sizes and options that the setting
 * holds for them, and finds the one a user has chosen. The tables give the styles and the names of
 * the wanted values; `unitsOf` joins them into units, and `chosenUnit` picks one for a kind and a
 * section.
 */
import { UnitKinds, type UnitKind, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { AirDuctElbowStyleEnum } from './geoElbow.ts'
import { defAirDuctFours, type FittingUnit } from './geoFourWay.ts'
import { AirDuctTeeStyleEnum } from './geoTee.ts'
import { ZigZagStyleEnum } from './zigZagStyles.ts'

type Values = Readonly<Record<string, unknown>>

const { rect, circle } = UnitShapeEnum
/**
 * One letter for each end whose sizes are read. A `zElbow` has none, so its `geoAttrs` stay empty.
 */
const letters = { elbow: 'AB', reducer: 'AB', airDuctTee: 'ABC', airDuctFour: 'ABCD', zElbow: '' } as const

/**
 * A rectangular elbow gives widthA, widthB, thicknessA, thicknessB; a round one only the two
 * widths.
 */
const sizesFor = (kind: UnitKind, shape: UnitShape): string[] =>
  (shape === rect ? ['width', 'thickness'] : ['width']).flatMap((key) =>
    [...letters[kind]].map((letter) => key + letter),
  )
/**
 * Leaves out what is undefined, but keeps 0, null and an empty string.
 */
const picked = (values: Values, keys: readonly string[]) =>
  Object.fromEntries(keys.filter((key) => values[key] !== undefined).map((key) => [key, values[key]]))

/** How each style is called, its section and the number of its picture. */
const styles: Record<
  Exclude<UnitKind, 'airDuctFour'>,
  readonly [style: string, shape: UnitShape, picture: number][]
> = {
  elbow: [
    [AirDuctElbowStyleEnum.arc, rect, 1],
    [AirDuctElbowStyleEnum.arcGuide, rect, 2],
    [AirDuctElbowStyleEnum.arcSievePlateSilencing, rect, 3],
    [AirDuctElbowStyleEnum.withinTheArcPlateSilencing, rect, 4],
    [AirDuctElbowStyleEnum.piecewiseFitting, circle, 5],
  ],
  airDuctTee: [
    [AirDuctTeeStyleEnum.normal, rect, 1],
    [AirDuctTeeStyleEnum.T, rect, 4],
    [AirDuctTeeStyleEnum.miterR, rect, 5],
    [AirDuctTeeStyleEnum.ordinary, circle, 6],
    [AirDuctTeeStyleEnum.Y, circle, 10],
  ],
  reducer: [
    ['rectReducer', rect, 1],
    ['circleReducer', circle, 2],
  ],
  zElbow: Object.values(ZigZagStyleEnum).flatMap((style, i) =>
    [rect, circle].map((shape): [string, UnitShape, number] => [style, shape, i + 1]),
  ),
}
const own: Partial<Record<UnitKind, readonly string[]>> = {
  elbow: ['curvRadius'],
  zElbow: ['calcWay', 'elbowAngle', 'length', 'curvRadius'],
}

/** What there is of a kind of fittings, with the values that the setting has for them. */
export function unitsOf(kind: UnitKind, values: Values): FittingUnit[] {
  // Has to come first, since `styles` has no entry for this kind.
  if (kind === UnitKinds.airDuctFour) return defAirDuctFours(values)
  return styles[kind].map(([style, shape, picture]) => ({
    ...{ category: style, shape, defJoint: style, type: style, thumb: `${kind}_${picture}` },
    ...{ unitAttrs: picked(values, own[kind] ?? []), geoAttrs: picked(values, sizesFor(kind, shape)) },
  }))
}

/** What stands for a kind of fittings where the chosen styles are kept: "矩形三通". */
export const unitName = (kind: UnitKind, shape: UnitShape): string =>
  (shape === rect ? '矩形' : '圆形') +
  { elbow: '弯头', reducer: '变径', airDuctTee: '三通', airDuctFour: '四通', zElbow: '乙字弯' }[kind]

/** The styles that their user has chosen, for each kind and section. */
export interface ComponentSelect {
  value: string
  category: string
}
export function chosenUnit(
  chosen: readonly ComponentSelect[],
  kind: UnitKind,
  shape: UnitShape,
  values: Values,
): FittingUnit {
  // The section is filtered before the style is compared: both sections of a `zElbow` have the
  // same categories, and the rectangular one would be found for either.
  const units = unitsOf(kind, values).filter((unit) => unit.shape === shape)
  const category = chosen.find(({ value }) => value === unitName(kind, shape))?.category
  // Without a stored choice, or with one that isn't listed for this section, the first unit stands
  // in: `normal` for a rectangular tee.
  return units.find((unit) => unit.category === category) ?? units[0]
}
