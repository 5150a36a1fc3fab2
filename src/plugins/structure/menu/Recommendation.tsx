/*
 * Offers a row of command buttons in a dialog. A click emits the command and closes the dialog;
 * otherwise an optional timer closes it with nothing chosen.
 */
import { useEffect } from 'react'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { Icon } from '#ui/kit/fields/Icon.tsx'
import './recommendation.css'

interface Inputs {
  commands: readonly string[]
  /** Milliseconds. */
  autoHideDelay?: number
}

/** Commands that one may want now. The keyboard stays with the drawing. */
export default function Recommendation({ dialog, commands, autoHideDelay }: DialogContentProps<Inputs>) {
  const text = useText()
  useEffect(() => {
    // Absent or 0 means no timer.
    if (!autoHideDelay) return
    const timer = setTimeout(() => dialog.close(), autoHideDelay)
    return () => clearTimeout(timer)
  }, [dialog, autoHideDelay])
  const choose = (cmd: string) => {
    // The choice must go out before the close: showRecommend settles its promise on 'closed', so a
    // later 'select' would be lost.
    dialog.emit('select', cmd)
    dialog.close()
  }
  return (
    <aside className="structure-next" aria-label={text('structure.menu.next')}>
      {commands.map((cmd) => (
        <button
          key={cmd}
          type="button"
          tabIndex={-1}
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => choose(cmd)}
        >
          <Icon name={cmd} />
          {text(`cmd.${cmd}`)}
        </button>
      ))}
    </aside>
  )
}
