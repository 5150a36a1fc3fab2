/*
 * Hands the command's attributes to a TrimJig, where ableToEditLocked: false overrides theirs.
 */
import { TrimExtendCmd } from '../trimBase/trimExtendCmd.ts'
import { TrimJig } from './trimJig.ts'

export default class TrimCmd extends TrimExtendCmd {
  override initJig(attrs: this['attrs']) {
    return new TrimJig({ ...attrs, ableToEditLocked: false })
  }
}
