import { type ComponentType, useLayoutEffect, useState } from 'react'
import { useKit } from '../context.ts'
import { ErrorBoundary } from '../ErrorBoundary.tsx'

interface Props {
  /** The key under which a feature has registered a panel. */
  name: string
  /** What the panel is given. */
  inputs?: object
}

type Loader = () => Promise<{ default: ComponentType }>

/** What is there already shows at once. */
const known = new WeakMap<Loader, ComponentType>()

/** Not suspended: such components appear a third of a second late. One that didn't come is fetched again next time. */
function usePanel(loader?: Loader): ComponentType | undefined {
  const [, setLoaded] = useState<Loader>()
  const Panel = loader && known.get(loader)
  useLayoutEffect(() => {
    if (!loader || known.has(loader)) return
    let isWanted = true
    loader().then(
      (module) => {
        known.set(loader, module.default)
        if (isWanted) setLoaded(() => loader)
      },
      (error) => console.warn(error),
    )
    return () => {
      isWanted = false
    }
  }, [loader])
  return Panel
}

/** A place for what features bring along; without anything it takes no room. */
export function Slot({ name, inputs }: Props) {
  const { dialogs } = useKit()
  const Panel = usePanel(dialogs.loaderOf('panel', name) as Loader | undefined)
  return (
    Panel && (
      <ErrorBoundary fallback={<div />}>
        <Panel {...inputs} />
      </ErrorBoundary>
    )
  )
}
