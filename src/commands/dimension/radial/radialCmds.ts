/*
 * The two commands differ in their kind alone; the rest is inherited from the shared dimension
 * command.
 */
import { DimensionBaseCmd } from '../dimensionCmd.ts'
import { diametric, radial } from './radial.ts'

export class RadialDimensionCmd extends DimensionBaseCmd {
  readonly kind = radial
}
export class DiametricDimensionCmd extends DimensionBaseCmd {
  readonly kind = diametric
}
