/*
 * Runs the shared group check on floors, so each row also carries a number and a footprint.
 */
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { CheckGroupCmd } from './checkGroupCmd.ts'

export default class CheckFloorCmd extends CheckGroupCmd {
  protected readonly label = 'CheckFloor'
  protected readonly kind = ArchObjectNameEnum.Floor
}
