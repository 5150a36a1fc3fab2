/*
 * Describes the inputs of the duct panel as data: which parameter an input fills, its label, its
 * default and, for the sizes, when it is shown. Choices of system and material come from the enums
 * through hvacOptions, the others are spelled out here. The list for upright ducts is filtered out
 * of the full one by field name, so a changed default, limit or condition reaches both. Renaming a
 * field therefore means changing that filter too.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { AirDuctMaterialEnum, SystemNameEnum, type UnitShape, UnitShapeEnum } from '../../names.ts'
import type { StandAirDuctValues } from './standAirDuct.ts'
import { hvacOptions } from '../../settings/translated.ts'

/** What the panel of ducts asks for. */
export interface DuctPanelParams {
  /** The air system. */
  lineType: string
  /**
   * One of the values of AirDuctMaterialEnum.
   */
  material: string
  /**
   * Counted in airUnit; the number alone says nothing about the flow.
   */
  airVolume: number
  /**
   * One of the strings in units, which are also the tail of their message keys.
   */
  airUnit: string
  pressureLevel: string
  crossSectionType: UnitShape
  /**
   * Millimetres. The diameter when the section is round, since both entries for "width" fill this
   * one value.
   */
  width: number
  /**
   * Millimetres. Asked for only when the section isn't round; a round duct may still carry the
   * value of 200 from the defaults.
   */
  height: number
  /** Metres. */
  centerLineElevation: number
  /** What of the duct lies on the clicked points. */
  alignment: 'center' | 'left' | 'right'
  /** To the right of them. */
  horizontalOffset: number
}

/**
 * Decides between the entries that share a field: of the two for "width" exactly one is shown,
 * labelled as diameter or as width, and "height" goes with the latter.
 */
const isRound = ({ crossSectionType }: DuctPanelParams) => crossSectionType === UnitShapeEnum.circle
/** The panel says why there is none of 0. */
const size = { kind: 'number', max: 100_000, unit: 'mm' } as const
/**
 * Each string is both the stored value and part of a key, such as 'hvac.duct.unit.L/s', so
 * changing one affects saved ducts and the texts.
 */
const units = ['m^3/h', 'm^3/s', 'L/s', 'Kg/h', 'Kg/s']

/** Of ducts that are drawn and of those that are there. */
export const ductFields: readonly ParamField<DuctPanelParams>[] = [
  {
    ...{ field: 'lineType', message: 'word.system', kind: 'select', default: SystemNameEnum.Pressurization },
    options: hvacOptions(SystemNameEnum),
  },
  {
    ...{ field: 'material', message: 'word.material', kind: 'select', default: AirDuctMaterialEnum.GBFD },
    options: hvacOptions(AirDuctMaterialEnum),
  },
  { field: 'airVolume', message: 'hvac.duct.airVolume', kind: 'number', default: 1000, min: 0, max: 1e9 },
  {
    ...{ field: 'airUnit', message: 'hvac.duct.airUnit', kind: 'select', default: 'm^3/h' },
    options: units.map((value) => ({ value, message: `hvac.duct.unit.${value}` })),
  },
  {
    ...{ field: 'pressureLevel', message: 'hvac.duct.pressure', kind: 'select', default: '低中压' },
    options: [
      { value: '低中压', message: 'hvac.duct.lowPressure' },
      { value: '高压', message: 'hvac.duct.highPressure' },
    ],
  },
  {
    ...{ field: 'crossSectionType', message: 'hvac.duct.section', kind: 'select', default: UnitShapeEnum.rect },
    options: [
      { value: UnitShapeEnum.rect, message: 'hvac.duct.rect' },
      { value: UnitShapeEnum.circle, message: 'hvac.duct.round' },
    ],
  },
  { field: 'width', message: 'word.diameter', default: 400, ...size, when: isRound },
  { field: 'width', message: 'word.width', default: 400, ...size, when: (params) => !isRound(params) },
  { field: 'height', message: 'word.height', default: 200, ...size, when: (params) => !isRound(params) },
  {
    ...{ field: 'centerLineElevation', message: 'hvac.airDuct.centerLineElevation', kind: 'number', default: 3 },
    ...{ min: -10_000, max: 10_000, step: 0.1, unit: 'm' },
  },
]

/** Of upright ducts. */
export const sectionFields = ductFields.filter(({ field }) =>
  ['lineType', 'crossSectionType', 'width', 'height'].includes(field),
) as unknown as readonly ParamField<StandAirDuctValues>[]
