import { type ComponentType, useEffect, useLayoutEffect, useState } from 'react'
import { guardCoveredPage } from './coveredPage.ts'
import { ErrorBoundary } from './ErrorBoundary.tsx'
import { useEventValue, useKit, useText } from './context.ts'
import type { DialogInputs, OpenDialog } from './dialogs.ts'

/** What the component of a dialog or panel is given: its inputs, and the dialog itself. */
export type DialogContentProps<T = DialogInputs> = T & { dialog: OpenDialog }

type Loaded = { Component: ComponentType<DialogContentProps> } | { error: unknown }

/** Waits on its own: suspended components appear a third of a second late, and keys pressed meanwhile go astray. */
function DialogContent({ dialog }: { dialog: OpenDialog }) {
  const [loaded, setLoaded] = useState<Loaded>()
  useLayoutEffect(() => {
    let isWanted = true
    const take = (result: Loaded) => isWanted && setLoaded(result)
    dialog.loader().then(
      (module) => take({ Component: module.default as ComponentType<DialogContentProps> }),
      (error) => take({ error }),
    )
    return () => {
      isWanted = false
    }
  }, [dialog])
  if (!loaded) return null
  if ('error' in loaded) throw loaded.error
  return <loaded.Component {...dialog.inputs} dialog={dialog} />
}

/** Shows whatever is open. */
export function DialogHost() {
  const { dialogs } = useKit()
  const open = useEventValue(dialogs.changed, () => dialogs.open)
  const text = useText()
  useEffect(() => guardCoveredPage(document), [])
  return open.map((dialog) => (
    <ErrorBoundary key={dialog.number} title={text('tips.dialog.failed')} retry={text('noun.retry')}>
      <DialogContent dialog={dialog} />
    </ErrorBoundary>
  ))
}
