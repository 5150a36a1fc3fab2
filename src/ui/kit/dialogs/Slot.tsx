import { type ComponentType, lazy, Suspense, useMemo } from 'react'
import { useKit } from '../context.ts'
import { ErrorBoundary } from '../ErrorBoundary.tsx'

interface Props {
  /** The key under which a feature has registered a panel. */
  name: string
  /** What the panel is given. */
  inputs?: object
}

type Loader = () => Promise<{ default: ComponentType }>

const known = new WeakMap<Loader, ComponentType>()

/** One for all places and times: what is there already shows at once. One that didn't come is fetched again. */
function panelOf(loader: Loader): ComponentType {
  const fetched = known.get(loader)
  if (fetched) return fetched
  const Panel = lazy(() =>
    loader().catch((error) => {
      known.delete(loader)
      throw error
    }),
  )
  known.set(loader, Panel)
  return Panel
}

/** A place for what features bring along; without anything it takes no room. */
export function Slot({ name, inputs }: Props) {
  const { dialogs } = useKit()
  const loader = dialogs.loaderOf('panel', name)
  const Panel = useMemo(() => (loader ? panelOf(loader as Loader) : undefined), [loader])
  if (!Panel) return null
  return (
    <ErrorBoundary fallback={<div />}>
      <Suspense>
        <Panel {...inputs} />
      </Suspense>
    </ErrorBoundary>
  )
}
