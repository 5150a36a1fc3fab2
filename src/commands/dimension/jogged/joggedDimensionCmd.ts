/*
 * Gives the shared dimension command the jogged kind to run.
 */
import { DimensionBaseCmd } from '../dimensionCmd.ts'
import { jogged } from './jogged.ts'

export default class JoggedDimensionCmd extends DimensionBaseCmd {
  readonly kind = jogged
}
