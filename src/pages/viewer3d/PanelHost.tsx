import { type ComponentType, lazy, Suspense, useEffect, useMemo, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { useText } from '#ui/kit/context.ts'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ErrorBoundary } from '#ui/kit/ErrorBoundary.tsx'
import type { JIGID } from '#viewer3d/model/ids.ts'
import type { FileView } from '#viewer3d/viewer/fileView.ts'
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
  const view = useViewer()
  const { JigDlgManager, viewerStore } = view
  const open = useObservable(JigDlgManager.openDlgs).filter((id) => panels[id])
  const places = usePlaces(open)
  useEscape(view)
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
      {open.map((id) => (
        <ToolPanel key={id} id={id} place={places.get(id) ?? 0} />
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
const GAP = 8
/** Once there is no room beside the others, panels lie this much beside the first ones. */
const ASIDE = 24

/**
 * Panels stand beside each other: the first on the left, the second on the right below the cube, as one works with
 * both, the next ones between them.
 */
function startOf(place: number) {
  const { clientWidth } = document.documentElement
  const columns = Math.max(1, Math.floor((clientWidth - 2 * MARGIN + GAP) / (WIDTH + GAP)))
  const aside = ASIDE * Math.floor(place / columns)
  const column = place % columns
  const fromSide = MARGIN + Math.floor(column / 2) * (WIDTH + GAP)
  if (column % 2 === 0) return { left: fromSide + aside, top: 64 + aside }
  return { left: clientWidth - WIDTH - fromSide - aside, top: (column === 1 ? 200 : 64) + aside }
}

/** Where each open panel stands. One that opens takes the first place that is free, and keeps it. */
function usePlaces(open: readonly JIGID[]): ReadonlyMap<JIGID, number> {
  const [places, setPlaces] = useState<ReadonlyMap<JIGID, number>>(new Map())
  if (open.length === places.size && open.every((id) => places.has(id))) return places
  const next = new Map([...places].filter(([id]) => open.includes(id)))
  for (const id of open) {
    if (next.has(id)) continue
    const taken = new Set(next.values())
    let place = 0
    while (taken.has(place)) place++
    next.set(id, place)
  }
  setPlaces(next)
  return next
}

/** Lists, menus and dialogs, which Esc closes first. */
const POPUPS = '[role=combobox][aria-expanded=true], .ant-dropdown-open, .ant-modal-wrap:not([style*="display: none"])'

/** Esc closes the panel in use, then the one that was opened last. */
function useEscape({ JigDlgManager }: FileView): void {
  useEffect(() => {
    const listener = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.isComposing || document.querySelector(POPUPS)) return
      const { curActiveDlgId, openDlgs } = JigDlgManager
      const id = curActiveDlgId.value ?? openDlgs.value.at(-1)
      if (id) JigDlgManager.closeDlg(id)
    }
    // Before the lists, which are closed by the time that the key comes back up.
    document.addEventListener('keydown', listener, true)
    return () => document.removeEventListener('keydown', listener, true)
  }, [JigDlgManager])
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
