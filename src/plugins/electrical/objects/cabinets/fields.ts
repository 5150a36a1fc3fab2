/*
 * Describes the values that panels ask of a cabinet, with their defaults, limits and units. They
 * carry the names of the stored properties except for the height of the letters, which is given on
 * paper here and converted to fontSize by DbCabinet.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { type CabinetProps, TYPE_TEXT } from './labels.ts'

/** What panels ask of a cabinet. */
export interface CabinetValues extends Omit<CabinetProps, 'fontSize'> {
  /** Of its letters, on paper. */
  textHeight: number
}

/**
 * Shared by length, depth and height. The lower limit of 1 keeps the outline from shrinking to a
 * line.
 */
const size = { kind: 'number', min: 1, max: 100_000, unit: 'mm' } as const

/**
 * The options follow the keys of TYPE_TEXT, so a new type appears by itself; the default AL has to
 * remain one of them.
 */
export const typeField: ParamField<CabinetValues> = {
  ...{ field: 'type', message: 'word.type', kind: 'select', default: 'AL' },
  options: Object.keys(TYPE_TEXT).map((value) => ({ value, message: `electrical.cabinet.type.${value}` })),
}
/** Of cabinets that are placed and of those that are there. */
export const cabinetFields: readonly ParamField<CabinetValues>[] = [
  typeField,
  { field: 'length', message: 'word.length', default: 800, ...size },
  { field: 'thickness', message: 'electrical.cabinet.depth', default: 600, ...size },
  { field: 'height', message: 'word.height', default: 2200, ...size },
  {
    ...{ field: 'elevation', message: 'word.elevation', kind: 'number', default: 0, unit: 'm' },
    ...{ min: -1000, max: 1000, step: 0.1 },
  },
  {
    ...{ field: 'lineWidth', message: 'electrical.cabinet.lineWidth', kind: 'number', default: 0, unit: 'mm' },
    ...{ min: 0, max: 500 },
  },
  { field: 'showNumberText', message: 'electrical.cabinet.showNumber', kind: 'switch', default: true },
  { field: 'showType', message: 'electrical.cabinet.showType', kind: 'switch', default: true },
  {
    ...{ field: 'textHeight', message: 'word.textHeight', kind: 'number', default: 2.5, unit: 'mm' },
    ...{ min: 0.5, max: 100, step: 0.5 },
  },
  {
    ...{ field: 'widthHeightRatio', message: 'noun.property.widthFactor', kind: 'number', default: 0.7 },
    ...{ min: 0.1, max: 10, step: 0.1 },
  },
]
