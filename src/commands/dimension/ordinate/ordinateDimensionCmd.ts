/*
 * Runs the shared dimension command with the steps and build of the ordinate kind.
 */
import { DimensionBaseCmd } from '../dimensionCmd.ts'
import { ordinate } from './ordinate.ts'

export default class OrdinateDimensionCmd extends DimensionBaseCmd {
  readonly kind = ordinate
}
