import { BaseCmd } from '../baseCmd.ts'

/** Only opens the dialog that is bound to it, and runs until that is closed. */
export class DialogCmd extends BaseCmd {
  override execute(): void {
    this.externalUI = this.findExternalUI()
    this.status = 'running'
    const end = () => {
      if (!this.isStoped) this.endWithoutJig()
    }
    // Nothing would ever end it.
    if (!this.externalUI?.showModal) end()
    this.showExternalUI({}, (_data, result) => result !== 'apply' && end())
  }
}
