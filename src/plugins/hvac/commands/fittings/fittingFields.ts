import type { ParamField } from '#common/program/paramFields.ts'
import { curvRadius, SystemNameEnum, UnitKinds, type UnitKind, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { CategoryEnum } from '../../objects/fittings/geoFourWay.ts'
import { unitsOf } from '../../objects/fittings/units.ts'
import { ZigZagStyleEnum } from '../../objects/fittings/zigZagStyles.ts'
import { hvacOptions } from '../../settings/translated.ts'

/** Ducts that are there are joined, or a fitting hangs on the pointer. */
export const EditType = { joint: 'joint', arrangement: 'arrangement' } as const

/** What the panel of a kind of fittings asks for. */
export interface FittingParams {
  editType: (typeof EditType)[keyof typeof EditType]
  currSystemTypes: string
  currShape: UnitShape
  /** The chosen style of each section. */
  rect: string
  circle: string
  curvRadius: number
  widthA: number
  widthB: number
  widthC: number
  widthD: number
  thicknessA: number
  thicknessB: number
  thicknessC: number
  thicknessD: number
  /** Of an offset bend. */
  calcWay: 'angle' | 'length'
  elbowAngle: number
  length: number
}
type Field = ParamField<FittingParams>

const size = { kind: 'number', min: 1, max: 100_000, unit: 'mm' } as const
const isFree = ({ editType }: FittingParams) => editType === EditType.arrangement
const styleOf = (params: FittingParams) => params[params.currShape]

/** Pictures of the styles that a section has; one alone is no choice. */
export const styleField = (kind: UnitKind, shape: UnitShape, field: keyof FittingParams = shape): Field => {
  const options = unitsOf(kind, {}).filter((unit) => unit.shape === shape)
  return {
    ...{ field, message: 'word.style', kind: 'fittingStyle', default: options[0].category },
    options: options.map(({ category }) => ({ value: category, message: `hvac.style.${category}` })),
    library: { major: kind },
    when: ({ currShape }) => currShape === undefined || currShape === shape,
  }
}

/** Of the middle of a bend, in widths of its duct. */
export const radiusField: Field = {
  ...{ field: 'curvRadius', message: 'hvac.fitting.radius', kind: 'select', default: 1 },
  options: curvRadius.map((value) => ({ value })),
}

const letters: Partial<Record<UnitKind, readonly ('A' | 'B' | 'C' | 'D')[]>> = {
  [UnitKinds.airDuctTee]: ['A', 'B', 'C'],
  [UnitKinds.airDuctFour]: ['A', 'B', 'C', 'D'],
}
const sizeFields = (kind: UnitKind): Field[] =>
  (letters[kind] ?? []).flatMap((letter): Field[] => [
    { field: `width${letter}`, message: `hvac.fitting.width${letter}`, default: 400, ...size, when: isFree },
    {
      ...{ field: `thickness${letter}`, message: `hvac.fitting.thickness${letter}`, default: 200, ...size },
      when: (params) => isFree(params) && params.currShape === UnitShapeEnum.rect,
    },
  ])

const shapeField: Field = {
  ...{ field: 'currShape', message: 'hvac.duct.section', kind: 'select', default: UnitShapeEnum.rect },
  options: [
    { value: UnitShapeEnum.rect, message: 'hvac.duct.rect' },
    { value: UnitShapeEnum.circle, message: 'hvac.duct.round' },
  ],
}
export const systemField: Field = {
  ...{ field: 'currSystemTypes', message: 'word.system', kind: 'select', default: SystemNameEnum.Pressurization },
  options: hvacOptions(SystemNameEnum),
}
const howField: Field = {
  ...{ field: 'editType', message: 'hvac.fitting.how', kind: 'select', default: EditType.joint },
  options: [
    { value: EditType.joint, message: 'hvac.fitting.joint' },
    { value: EditType.arrangement, message: 'hvac.fitting.arrangement' },
  ],
}
export const offsetFields: readonly Field[] = [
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
  { field: 'length', message: 'word.length', default: 1000, ...size, when: ({ calcWay }) => calcWay === 'length' },
]

/** Whether a radius means anything to the chosen style. */
function hasRadius(kind: UnitKind, params: FittingParams): boolean {
  if (kind === UnitKinds.elbow) return true
  return [CategoryEnum.radiusFour, ZigZagStyleEnum.twoElbows].some((style) => style === styleOf(params))
}

export const fittingFields = (kind: UnitKind): readonly Field[] => [
  ...(letters[kind] ? [howField, { ...systemField, when: isFree }] : []),
  shapeField,
  styleField(kind, UnitShapeEnum.rect),
  styleField(kind, UnitShapeEnum.circle),
  ...(kind === UnitKinds.zElbow ? offsetFields : []),
  { ...radiusField, when: (params) => hasRadius(kind, params) },
  ...sizeFields(kind),
]
