import { ownNames } from '#common/objects.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { inletRows } from '../../objects/inlet/inlet.ts'
import { nominalDiameters } from '../../settings/diameters.ts'
import { placedRows } from './placedRows.ts'

/** Free, in place of others, square or slanting to a well, beside a line once or in a row, and made of blocks. */
export const LayoutWays = ownNames(['way1', 'way2', 'way3', 'way4', 'way5', 'way6', 'way7'])
export type LayoutWays = keyof typeof LayoutWays

export interface InletLayout {
  layoutWays: LayoutWays
  /** How many grates it has. */
  type: string
  scale: number
  /** On the near side of the line, behind it or on it. */
  location: number
  distance: number
  /** Of the pipe that leads to a well. */
  pipeDiameter: number
}

const { way3, way4, way6, way7 } = LayoutWays
const sides = ['on', 'near', 'far']

export const inletFields: readonly ParamField<InletLayout>[] = [
  {
    ...{ field: 'layoutWays', message: 'wsd.outside.way', kind: 'select', default: LayoutWays.way1 },
    options: Object.values(LayoutWays).map((value) => ({ value, message: `wsd.inlet.${value}` })),
  },
  ...placedRows<InletLayout>(inletRows, 'type').map((row) => ({
    ...row,
    when: ({ layoutWays }: InletLayout) => layoutWays !== way7,
  })),
  ...placedRows<InletLayout>(inletRows, 'scale'),
  {
    ...{ field: 'location', message: 'wsd.inlet.location', kind: 'select', default: 1 },
    options: sides.map((side, value) => ({ value, message: `wsd.inlet.${side}` })),
    when: ({ layoutWays }) => layoutWays === way3 || layoutWays === way4,
  },
  {
    ...{ field: 'distance', message: 'wsd.outside.distance', kind: 'number', default: 30_000, min: 100, max: 1e6 },
    ...{ unit: 'mm', when: ({ layoutWays }) => layoutWays === way6 },
  },
  {
    ...{ field: 'pipeDiameter', message: 'wsd.pipe.diameter', kind: 'select', default: 200 },
    options: nominalDiameters.map((value) => ({ value })),
    when: ({ layoutWays }) => layoutWays === way3 || layoutWays === way4,
  },
]
