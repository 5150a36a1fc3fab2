import type { SolidModel } from '#common/protocol/solids.ts'
import { box, plateWithHole } from './basic.ts'

/** Models in space for a new data folder, and for tests. */
export const sampleModels: Record<string, () => SolidModel> = {
  Box: box,
  PlateWithHole: plateWithHole,
}
