/*
 * Two commands that differ only in the kind given to their shared base.
 */
import { DimensionBaseCmd } from './dimensionCmd.ts'
import { aligned, rotated } from './linear.ts'

export class RotatedDimensionCmd extends DimensionBaseCmd {
  readonly kind = rotated
}
export class AlignedDimensionCmd extends DimensionBaseCmd {
  readonly kind = aligned
}
