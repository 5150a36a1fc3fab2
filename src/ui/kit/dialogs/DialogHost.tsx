import { type ComponentType, useEffect, useLayoutEffect, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { guardCoveredPage } from '../state/coveredPage.ts'
import { ErrorBoundary } from '../ErrorBoundary.tsx'
import { useEventValue, useKit } from '../context.ts'
import type { DialogInputs, OpenDialog } from './dialogs.ts'
import { Editing } from './editing.ts'

/** What the component of a dialog or panel is given: its inputs, and the dialog itself. */
export type DialogContentProps<T = DialogInputs> = T & { dialog: OpenDialog }

/** Nothing can be seen of it, so that whoever waits for its answer has to hear that there will be none. */
function giveUp(dialog: OpenDialog): void {
  tell('tips.dialog.failed', {}, 'error')
  dialog.close()
}

/** Waits on its own: suspended components appear a third of a second late, and keys pressed meanwhile go astray. */
function DialogContent({ dialog }: { dialog: OpenDialog }) {
  const [loaded, setLoaded] = useState<{ Component: ComponentType<DialogContentProps> }>()
  useLayoutEffect(() => {
    let isWanted = true
    dialog.loader().then(
      (module) => isWanted && setLoaded({ Component: module.default as ComponentType<DialogContentProps> }),
      (error) => {
        console.warn(error)
        if (isWanted) giveUp(dialog)
      },
    )
    return () => {
      isWanted = false
    }
  }, [dialog])
  if (!loaded) return null
  return (
    <Editing value={dialog.inputs.isEditMode === true}>
      <loaded.Component {...dialog.inputs} dialog={dialog} />
    </Editing>
  )
}

/** Shows whatever is open. */
export function DialogHost() {
  const { dialogs } = useKit()
  const open = useEventValue(dialogs.changed, () => dialogs.open)
  useEffect(() => guardCoveredPage(document), [])
  return open.map((dialog) => (
    <ErrorBoundary key={dialog.number} fallback={<div />} onError={() => giveUp(dialog)}>
      <DialogContent dialog={dialog} />
    </ErrorBoundary>
  ))
}
