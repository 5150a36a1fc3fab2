import type { ParamField } from '#common/program/paramFields.ts'
import type { Counted } from '../../../shared/placing/numberTrail.ts'
import { type WellDimensionProps, WellDimensionType } from '../../objects/well/dimensionShape.ts'
import { wellRows } from '../../objects/well/well.ts'
import { wellDimensionRows } from '../../objects/well/wellDimension.ts'
import { nominalDiameters } from '../../settings/diameters.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { placedRows } from './placedRows.ts'

/** How wells are laid out. */
export const WellWays = { alongLine: '1', intersections: '4' } as const
export type WellWays = (typeof WellWays)[keyof typeof WellWays]

export interface WellLayout {
  layoutWays: WellWays
  pipelineType: string
  wellNumber: string
  /** Those that were placed lately. */
  counted?: readonly Counted[]
  location: string
  /** Of its top, in metres. */
  wellHeight: number
  diameter: number
  distance: number
  symbolId: string
  /** Of the pipes between them. */
  pipeDiameter: number
}

/** The row of a placed well, for the parameter that becomes its value. */
const placed = (name: string, field: keyof WellLayout): ParamField<WellLayout>[] =>
  placedRows<WellLayout>(wellRows, name).map((row) => ({ ...row, field }))

export const layoutWellFields: readonly ParamField<WellLayout>[] = [
  {
    ...{ field: 'layoutWays', message: 'wsd.outside.way', kind: 'select', default: WellWays.alongLine },
    options: Object.entries(WellWays).map(([name, value]) => ({ value, message: `wsd.well.${name}` })),
  },
  ...placed('pipeType', 'pipelineType').map((row) => ({ ...row, default: PipelineKind.rainWater })),
  ...placed('number', 'wellNumber'),
  ...placed('location', 'location'),
  ...placed('hight', 'wellHeight'),
  ...placed('wellDiameter', 'diameter'),
  {
    ...{ field: 'distance', message: 'wsd.outside.distance', kind: 'number', default: 30_000, min: 100, max: 1e6 },
    ...{ unit: 'mm', when: ({ layoutWays }) => layoutWays !== WellWays.intersections },
  },
  {
    ...{ field: 'pipeDiameter', message: 'wsd.pipe.diameter', kind: 'select', default: 300 },
    options: nominalDiameters.map((value) => ({ value })),
    when: ({ layoutWays }) => layoutWays !== WellWays.intersections,
  },
]

const { TOP_BOTTOM, TOP_BOTTOM_NUMBER, BOTTOM, NUMBER, NUMBER_BOTTOM } = WellDimensionType
/** The texts that each type shows. */
const shownIn: Readonly<Record<string, readonly WellDimensionType[]>> = {
  topElevation: [TOP_BOTTOM, TOP_BOTTOM_NUMBER],
  bottomElevation: [TOP_BOTTOM, TOP_BOTTOM_NUMBER, BOTTOM, NUMBER_BOTTOM],
  serialNumber: [TOP_BOTTOM_NUMBER, NUMBER, NUMBER_BOTTOM],
}
/** Each new one gets the text style of wells, and a line as long as its texts. */
const asked = ['type', ...Object.keys(shownIn), 'textHeight', 'distanceToBaseline', 'alignment', 'textColor']

export const wellDimensionFields: readonly ParamField<WellDimensionProps>[] = placedRows<WellDimensionProps>(
  wellDimensionRows,
  ...asked,
).map((row) => (row.field in shownIn ? { ...row, when: ({ type }) => shownIn[row.field].includes(type) } : row))
