import type { ParamField } from '#common/program/paramFields.ts'
import { curvRadius, SystemNameEnum, type UnitKind, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { hvacOptions } from '../../settings/translated.ts'
import { unitsOf } from './units.ts'

/** What panels ask of fittings. */

export const sizeLimits = { kind: 'number', min: 1, max: 100_000, unit: 'mm' } as const

export const systemField = <F extends string>(field: F): ParamField<Record<F, string>> => ({
  ...{ field: field as never, message: 'word.system', kind: 'select', default: SystemNameEnum.Pressurization },
  options: hvacOptions(SystemNameEnum),
})

/** Pictures of the styles that a section has; one alone is no choice. */
export function styleField<F extends string>(
  kind: UnitKind,
  shape: UnitShape,
  field: F,
): ParamField<Record<F, string>> {
  const options = unitsOf(kind, {}).filter((unit) => unit.shape === shape)
  return {
    ...{ field: field as never, message: 'word.style', kind: 'fittingStyle', default: options[0].category },
    options: options.map(({ category }) => ({ value: category, message: `hvac.style.${category}` })),
    library: { major: kind },
  }
}

/** Of the middle of a bend, in widths of its duct. */
export const radiusField: ParamField<{ curvRadius: number }> = {
  ...{ field: 'curvRadius', message: 'hvac.fitting.radius', kind: 'select', default: 1 },
  options: curvRadius.map((value) => ({ value })),
}

/** Of an offset bend. */
export interface OffsetValues {
  calcWay: 'angle' | 'length'
  elbowAngle: number
  length: number
}
export const offsetFields: readonly ParamField<OffsetValues>[] = [
  {
    ...{ field: 'calcWay', message: 'hvac.fitting.calcWay', kind: 'select', default: 'angle' },
    options: [
      { value: 'angle', message: 'word.angle' },
      { value: 'length', message: 'word.length' },
    ],
  },
  {
    ...{ field: 'elbowAngle', message: 'word.angle', kind: 'number', default: 45, min: 5, max: 90, unit: '°' },
    when: ({ calcWay }) => calcWay !== 'length',
  },
  {
    ...{ field: 'length', message: 'word.length', default: 1000, ...sizeLimits },
    when: ({ calcWay }) => calcWay === 'length',
  },
]

export const LETTERS = ['A', 'B', 'C', 'D'] as const

/** The width and the height of each end, by its letter. `of` begins the names of the messages. */
export const endFields = (count: number, of = 'hvac.fitting'): ParamField<Record<string, number>>[] =>
  LETTERS.slice(0, count).flatMap((letter) => [
    { field: `width${letter}`, message: `${of}.width${letter}`, default: 400, ...sizeLimits },
    { field: `thickness${letter}`, message: `${of}.thickness${letter}`, default: 200, ...sizeLimits },
  ])

export const isRound = (shape: UnitShape | undefined): boolean => shape === UnitShapeEnum.circle
