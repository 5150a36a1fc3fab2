import { type ComponentType, lazy, Suspense, useMemo } from 'react'
import { ErrorBoundary } from './ErrorBoundary.tsx'
import { useEventValue, usePage, useText } from './context.ts'
import type { DialogInputs, OpenDialog } from './dialogs.ts'

/** What the component of a dialog or panel is given: its inputs, and the dialog itself. */
export type DialogContentProps<T = DialogInputs> = T & { dialog: OpenDialog }

function Content({ dialog }: { dialog: OpenDialog }) {
  const Component = useMemo(
    () => lazy(dialog.loader as () => Promise<{ default: ComponentType<DialogContentProps> }>),
    [dialog],
  )
  return <Component {...dialog.inputs} dialog={dialog} />
}

/** Shows whatever is open. */
export function DialogHost() {
  const { dialogs } = usePage()
  const text = useText()
  const open = useEventValue(dialogs.changed, () => dialogs.open)
  return open.map((dialog) => (
    <ErrorBoundary key={dialog.number} title={text('tips.dialog.failed')} retry={text('noun.retry')}>
      <Suspense>
        <Content dialog={dialog} />
      </Suspense>
    </ErrorBoundary>
  ))
}
