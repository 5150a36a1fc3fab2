import { type ComponentType, lazy, Suspense, useMemo } from 'react'
import { useText } from '#ui/kit/context.ts'
import { DraggablePanel } from '#ui/kit/DraggablePanel.tsx'
import type { JIGID } from '#viewer3d/model/ids.ts'
import { useJigAttr, useObservable, useTools, useViewer } from './context.ts'

interface PanelModule {
  default: ComponentType<{ id: JIGID }>
}

/** Found by their names: the panel of a tool is `panels/<tool id>.tsx`. */
const panels = Object.fromEntries(
  Object.entries(import.meta.glob<PanelModule>('./panels/*.tsx')).map(([path, load]) => [
    path.slice('./panels/'.length, -'.tsx'.length),
    lazy(load),
  ]),
)

/** What tools show over the model whether their panels are open or not: each file of `overlays/`. */
const overlays = Object.entries(import.meta.glob<{ default: ComponentType }>('./overlays/*.tsx')).map(
  ([path, load]) => [path, lazy(load)] as const,
)

/** The panels of all tools that are open. */
export function PanelHost() {
  const { JigDlgManager } = useViewer()
  const open = useObservable(JigDlgManager.openDlgs)
  return (
    <>
      <Suspense>
        {overlays.map(([path, Overlay]) => (
          <Overlay key={path} />
        ))}
      </Suspense>
      {open
        .filter((id) => panels[id])
        .map((id, place) => (
          <ToolPanel key={id} id={id} place={place} />
        ))}
    </>
  )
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
  const Panel = panels[id]
  const isActive = useObservable(JigDlgManager.curActiveDlgId) === id
  const dialog = useMemo(() => ({ emit: () => {}, close: () => JigDlgManager.closeDlg(id) }), [JigDlgManager, id])
  const [{ panelTitle }] = useJigAttr<{ panelTitle?: string }>(id, 'noticeUpdateReferenceCSDlg')
  const title = panelTitle ?? Object.values(toolbar).find((item) => item.id === id)?.message ?? `viewer3d.panel.${id}`
  return (
    <div className="viewer-panel" data-active={isActive} onPointerDownCapture={() => JigDlgManager.activeDlg(id)}>
      <DraggablePanel dialog={dialog} title={text(title)} {...startOf(place)} width={WIDTH}>
        <Suspense>
          <Panel id={id} />
        </Suspense>
      </DraggablePanel>
    </div>
  )
}
