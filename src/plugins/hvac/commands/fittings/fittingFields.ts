/*
 * Builds the panel fields for one kind of fitting, and the type of the values that they yield.
 * `fittingFields` puts together the section, a style list for each section, the radius and, for
 * tees and four-ways, the sizes. Many fields carry a `when` that reads the current values, so
 * another section or way of working changes what is asked for without a new list.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { UnitKinds, type UnitKind, type UnitShape, UnitShapeEnum } from '../../names.ts'
import {
  type OffsetValues,
  offsetFields,
  radiusField,
  sizeLimits,
  styleField,
  systemField,
} from '../../objects/fittings/fields.ts'
import { CategoryEnum } from '../../objects/fittings/geoFourWay.ts'
import { ZigZagStyleEnum } from '../../objects/fittings/zigZagStyles.ts'

/** Ducts that are there are joined, or a fitting hangs on the pointer. */
export const EditType = { joint: 'joint', arrangement: 'arrangement' } as const

/** What the panel of a kind of fittings asks for. */
export interface FittingParams extends OffsetValues {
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
}
type Field = ParamField<FittingParams>

const isFree = ({ editType }: FittingParams) => editType === EditType.arrangement
/**
 * The values of `currShape` are also keys of the params, so the section itself picks the style:
 * 'rect' reads `params.rect`.
 */
const styleOf = (params: FittingParams) => params[params.currShape]

/** The styles of one section beside those of the other. */
const shapedStyle = (kind: UnitKind, shape: UnitShape): Field => ({
  ...styleField(kind, shape, shape),
  when: ({ currShape }) => currShape === shape,
})

/**
 * A kind that is missing here gets neither sizes nor the choice to be placed alone. The kinds must
 * be those of `needsMain` in the jig.
 */
const letters: Partial<Record<UnitKind, readonly ('A' | 'B' | 'C' | 'D')[]>> = {
  [UnitKinds.airDuctTee]: ['A', 'B', 'C'],
  [UnitKinds.airDuctFour]: ['A', 'B', 'C', 'D'],
}
const sizeFields = (kind: UnitKind): Field[] =>
  (letters[kind] ?? []).flatMap((letter): Field[] => [
    { field: `width${letter}`, message: `hvac.fitting.width${letter}`, default: 400, ...sizeLimits, when: isFree },
    {
      ...{ field: `thickness${letter}`, message: `hvac.fitting.thickness${letter}`, default: 200, ...sizeLimits },
      // A round mouth is described by its width alone.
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
const howField: Field = {
  ...{ field: 'editType', message: 'hvac.fitting.how', kind: 'select', default: EditType.joint },
  options: [
    { value: EditType.joint, message: 'hvac.fitting.joint' },
    { value: EditType.arrangement, message: 'hvac.fitting.arrangement' },
  ],
}
/** Whether a radius means anything to the chosen style. */
function hasRadius(kind: UnitKind, params: FittingParams): boolean {
  if (kind === UnitKinds.elbow) return true
  // The style of the current section decides; what is chosen for the other section doesn't count.
  return [CategoryEnum.radiusFour, ZigZagStyleEnum.twoElbows].some((style) => style === styleOf(params))
}

/**
 * A tee gets 12 fields: how, system, section, two styles, radius, and a width and a thickness for
 * each of A, B and C.
 */
export const fittingFields = (kind: UnitKind): readonly Field[] => [
  ...(letters[kind] ? [howField, { ...systemField('currSystemTypes'), when: isFree }] : []),
  shapeField,
  shapedStyle(kind, UnitShapeEnum.rect),
  shapedStyle(kind, UnitShapeEnum.circle),
  ...(kind === UnitKinds.zElbow ? offsetFields : []),
  { ...radiusField, when: (params) => hasRadius(kind, params) },
  ...sizeFields(kind),
]
