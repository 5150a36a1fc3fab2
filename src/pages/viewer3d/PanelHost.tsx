import { type ComponentType, lazy, Suspense, useEffect, useMemo, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { useText } from '#ui/kit/context.ts'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ErrorBoundary } from '#ui/kit/ErrorBoundary.tsx'
import type { JIGID } from '#viewer3d/model/ids.ts'
import { useJigAttr, useObservable, useTools, useViewer } from './context.ts'

interface PanelModule {
  default: ComponentType<{ id: JIGID }>
}

/** Found by their names: the panel of a tool is `panels/<tool id>.tsx`. */
const panels = Object.fromEntries(
  Object.entries(import.meta.glob<PanelModule>('./panels/*.tsx')).map(([path, load]) => [
    path.slice('./panels/'.length, -'.tsx'.length),
    load,
  ]),
)

/** What tools show over the model whether their panels are open or not: each file of `overlays/`. */
const overlays = Object.entries(import.meta.glob<{ default: ComponentType }>('./overlays/*.tsx')).map(
  ([path, load]) => [path, lazy(load)] as const,
)

/** The panels of all tools that are open. */
export function PanelHost() {
  const { JigDlgManager, viewerStore } = useViewer()
  const open = useObservable(JigDlgManager.openDlgs)
  const isLoading = useObservable(viewerStore.loadingState)
  // Whoever has the model can work with it without a connection.
  useEffect(() => {
    if (!isLoading) void loadAll()
  }, [isLoading])
  return (
    <>
      {overlays.map(([path, Overlay]) => (
        <ErrorBoundary key={path} fallback={<div />}>
          <Suspense>
            <Overlay />
          </Suspense>
        </ErrorBoundary>
      ))}
      {open
        .filter((id) => panels[id])
        .map((id, place) => (
          <ToolPanel key={id} id={id} place={place} />
        ))}
    </>
  )
}

async function loadAll(): Promise<void> {
  for (const load of Object.values(panels)) if (navigator.onLine) await load().catch((error) => console.warn(error))
}

/** Pixels. */
const WIDTH = 280
const MARGIN = 16
/** Further panels lie this much beside the first on their side. */
const ASIDE = 24

/** The first panel opens on the left, the second on the right below the cube: one works with both. */
function startOf(place: number) {
  const aside = ASIDE * Math.floor(place / 2)
  if (place % 2 === 0) return { left: MARGIN + aside, top: 64 + aside }
  return { left: document.documentElement.clientWidth - WIDTH - MARGIN - aside, top: 200 + aside }
}

function ToolPanel({ id, place }: { id: JIGID; place: number }) {
  const text = useText()
  const { JigDlgManager } = useViewer()
  const { toolbar } = useTools()
  const isActive = useObservable(JigDlgManager.curActiveDlgId) === id
  const dialog = useMemo(() => ({ emit: () => {}, close: () => JigDlgManager.closeDlg(id) }), [JigDlgManager, id])
  const [{ panelTitle }] = useJigAttr<{ panelTitle?: string }>(id, 'noticeUpdateReferenceCSDlg')
  const title = panelTitle ?? Object.values(toolbar).find((item) => item.id === id)?.message ?? `viewer3d.panel.${id}`
  const giveUp = () => {
    tell('tips.dialog.failed', {}, 'error')
    JigDlgManager.closeDlg(id)
  }
  return (
    <div className="viewer-panel" data-active={isActive} onPointerDownCapture={() => JigDlgManager.activeDlg(id)}>
      <DraggablePanel dialog={dialog} title={text(title)} {...startOf(place)} width={WIDTH}>
        <ErrorBoundary fallback={<div />} onError={giveUp}>
          <PanelContent id={id} />
        </ErrorBoundary>
      </DraggablePanel>
    </div>
  )
}

function PanelContent({ id }: { id: JIGID }) {
  const [loaded, setLoaded] = useState<PanelModule | { error: unknown }>()
  useEffect(() => {
    panels[id]().then(setLoaded, (error) => setLoaded({ error }))
  }, [id])
  if (!loaded) return null
  if ('error' in loaded) throw loaded.error
  return <loaded.default id={id} />
}
