import type { CommitResult } from '#database/commit/sending/queue.ts'
import type { CommandAttrs } from '#editor/ports.ts'
import type { BaseCmd } from '../framework/baseCmd.ts'

/**
 * Goes on with the next object at once, however long the server takes. When it refuses this one, the user hears of it,
 * and a command that nobody has touched since ends.
 */
export function startAgain(cmd: BaseCmd, attrs: CommandAttrs, committed: Promise<CommitResult | undefined>): void {
  const { editor } = cmd
  cmd.restartCmd(cmd.attrs.cmdName, attrs)
  cmd.endEvent.onceEventListener(() => {
    const { commandCount } = editor
    void committed.then((done) => {
      if (!done && editor.commandCount === commandCount) editor.cancelCmd()
    })
  })
}
