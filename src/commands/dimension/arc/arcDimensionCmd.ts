/*
 * Binds the shared dimension command to the arc length kind.
 */
import { DimensionBaseCmd } from '../dimensionCmd.ts'
import { arcDimension } from './arc.ts'

export default class ArcLengthDimensionCmd extends DimensionBaseCmd {
  readonly kind = arcDimension
}
