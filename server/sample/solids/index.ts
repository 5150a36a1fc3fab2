import type { SolidModel } from '#common/protocol/solids.ts'
import { fitting } from './fitting.ts'
import { box, plateWithHole } from './basic.ts'

/** Models in space for a new data folder, and for tests. */
export const sampleModels: Record<string, () => SolidModel> = {
  Fitting: fitting,
  Box: box,
  PlateWithHole: plateWithHole,
}
