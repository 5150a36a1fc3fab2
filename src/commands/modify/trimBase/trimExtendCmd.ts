import { BaseCmd } from '../../framework/baseCmd.ts'
import type { TrimExtendBaseJig } from './trimExtendBaseJig.ts'

/** Everything is committed while the command runs, pick by pick, and can be taken back while it runs. */
export abstract class TrimExtendCmd extends BaseCmd<void> {
  override pressShiftToSwitchOrtho = false
  declare jig?: TrimExtendBaseJig

  canUndo(): boolean {
    return this.jig !== undefined && this.jig.done > 0
  }
  canRedo(): boolean {
    return this.jig !== undefined && this.jig.undone > 0
  }

  /** Before its own first step the command ends, and the change before it is taken back. */
  override undo(): void {
    const { jig, editor } = this
    if (!jig || !this.canUndo()) {
      this.cancel()
      void editor.undo(true)
      return
    }
    jig.done--
    jig.undone++
    jig.follow(editor.undo(true))
  }

  override redo(): void {
    const { jig, editor } = this
    if (!jig || !this.canRedo()) {
      this.cancel()
      void editor.redo(true)
      return
    }
    jig.done++
    jig.undone--
    jig.follow(editor.redo(true))
  }
}
