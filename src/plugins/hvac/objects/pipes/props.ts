import type { Point } from '#geometry/base/types.ts'
import type { PipeParams } from '#plugins/shared/pipes/baseWaterPipe.ts'

/** What a pipe stores. */
export interface CondensatePipeProps extends PipeParams {
  /** Its two ends. */
  points: Point[]
  material: string
  insideDiameter: number
  prefix: string
  slope: number
  /** Metres, at its start; without a height of its own the end is level with it. */
  elevation: number
  dimensionType: string
  /** Outer diameters of the two lines of a refrigerant pipe. */
  liquid?: number
  gas?: number
  /** Of the drawn band, in millimetres on paper. */
  lineWeight?: number
  flowDirection?: string
  modelType?: string
}

export const defaultPipe: CondensatePipeProps = {
  points: [],
  material: '',
  insideDiameter: 10,
  prefix: 'D',
  shelter: 0,
  slope: 0,
  elevation: 0,
  dimensionType: '管径',
  connectIds: [],
  type: '',
}
