/*
 * Runs the shared group check on suites, whose rows have no number or footprint.
 */
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { CheckGroupCmd } from './checkGroupCmd.ts'

export default class CheckSuiteCmd extends CheckGroupCmd {
  protected readonly label = 'CheckSuite'
  protected readonly kind = ArchObjectNameEnum.Suite
}
