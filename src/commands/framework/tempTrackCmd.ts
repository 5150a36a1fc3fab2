import { tell } from '#common/program/notify.ts'
import { EmptyCmd } from './baseCmd.ts'

/** Steps that ask for a point take this name for a keyword. Outside a command there is nothing to track for. */
export class TempTrackCmd extends EmptyCmd {
  override onEnd(): void {
    tell('tips.tempTrack.cantTrack', {}, 'warning')
  }
}
