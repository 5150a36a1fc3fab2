/*
 * Runs extending through an ExtendJig that gets the command's attributes, with ableToEditLocked
 * always false.
 */
import { TrimExtendCmd } from '../trimBase/trimExtendCmd.ts'
import { ExtendJig } from './extendJig.ts'

export default class ExtendCmd extends TrimExtendCmd {
  override initJig(attrs: this['attrs']) {
    return new ExtendJig({ ...attrs, ableToEditLocked: false })
  }
}
