import { type ComponentType, lazy, Suspense, useMemo } from 'react'
import { useKit } from './context.ts'
import { ErrorBoundary } from './ErrorBoundary.tsx'

interface Props {
  /** The key under which a feature has registered a panel. */
  name: string
  /** What the panel is given. */
  inputs?: object
}

/** A place for what features bring along; without anything it takes no room. */
export function Slot({ name, inputs }: Props) {
  const { dialogs } = useKit()
  const loader = dialogs.loaderOf('panel', name)
  const Panel = useMemo(
    () => (loader ? lazy(loader as () => Promise<{ default: ComponentType }>) : undefined),
    [loader],
  )
  if (!Panel) return null
  return (
    <ErrorBoundary fallback={<div />}>
      <Suspense>
        <Panel {...inputs} />
      </Suspense>
    </ErrorBoundary>
  )
}
