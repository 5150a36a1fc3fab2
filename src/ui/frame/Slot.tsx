import { type ComponentType, lazy, Suspense, useMemo } from 'react'
import { ErrorBoundary } from '../kit/ErrorBoundary.tsx'
import { usePage } from '../kit/context.ts'

/** A place in the frame for a panel that a feature registers under this name; without one it takes no room. */
export function Slot({ name }: { name: string }) {
  const { registries } = usePage().app
  const loader = registries.panels.get(name)
  const Panel = useMemo(
    () => (loader ? lazy(loader as () => Promise<{ default: ComponentType }>) : undefined),
    [loader],
  )
  if (!Panel) return null
  return (
    <ErrorBoundary title="" retry="" fallback={<div />}>
      <Suspense>
        <Panel />
      </Suspense>
    </ErrorBoundary>
  )
}
