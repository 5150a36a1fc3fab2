import { type ComponentType, lazy, Suspense, useMemo } from 'react'
import { ErrorBoundary } from './ErrorBoundary.tsx'
import { useEventValue, usePage, useText } from './context.ts'
import type { DialogInputs, OpenDialog } from './dialogs.ts'

/** What the component of a dialog or panel is given: its inputs, and the dialog itself. */
export type DialogContentProps<T = DialogInputs> = T & { dialog: OpenDialog }

/** The component is chosen outside the boundary that waits for it: what waits is made anew each time. */
function ShownDialog({ dialog }: { dialog: OpenDialog }) {
  const text = useText()
  const Component = useMemo(
    () => lazy(dialog.loader as () => Promise<{ default: ComponentType<DialogContentProps> }>),
    [dialog],
  )
  return (
    <ErrorBoundary title={text('tips.dialog.failed')} retry={text('noun.retry')}>
      <Suspense>
        <Component {...dialog.inputs} dialog={dialog} />
      </Suspense>
    </ErrorBoundary>
  )
}

/** Shows whatever is open. */
export function DialogHost() {
  const { dialogs } = usePage()
  const open = useEventValue(dialogs.changed, () => dialogs.open)
  return open.map((dialog) => <ShownDialog key={dialog.number} dialog={dialog} />)
}
