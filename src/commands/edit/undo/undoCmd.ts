import { EmptyCmd } from '../../framework/baseCmd.ts'
import type { EditorHost } from '../../framework/host.ts'

/** Whoever goes on typing while the server answers keeps the keyboard. */
function leaveInput({ activeCmd, inputViewController: input }: EditorHost): void {
  if (!activeCmd && !input.acquireString()) input.inputBlur()
}

/** Takes the last step back. */
export class UndoCmd extends EmptyCmd {
  override onEnd(): void {
    const { editor } = this
    void editor.commitUndo(() => leaveInput(editor))
  }
}

/** Does again what was taken back. */
export class RedoCmd extends EmptyCmd {
  override onEnd(): void {
    const { editor } = this
    void editor.commitRedo(() => leaveInput(editor))
  }
}
