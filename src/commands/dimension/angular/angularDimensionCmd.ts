/*
 * Runs the `angular` kind through the shared flow of `DimensionBaseCmd`.
 */
import { DimensionBaseCmd } from '../dimensionCmd.ts'
import { angular } from './angular.ts'

export default class AngularDimensionCmd extends DimensionBaseCmd {
  readonly kind = angular
}
