/*
 * Puts a FileView on the page and surrounds it with toolbar, panels, loading notice and pointer
 * tip. The canvas and the cube have to be in the document first, so the view is made in an effect,
 * and the parts that need it appear once it is in state. They share it through ViewerContext,
 * which is provided twice because header and stage are separate branches. Another host or another
 * set of tools replaces the view.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { followHolds } from '#ui/kit/state/holds.ts'
import { FileView } from '#viewer3d/viewer/fileView.ts'
import type { ViewerHost } from '#viewer3d/viewer/host.ts'
import { useObservable, useViewer, ViewerContext } from './context.ts'
import type { GatheredTools } from './features.ts'
import { withAnswers } from './host/answers.ts'
import { keepCamera, returnCamera } from './keptCamera.ts'
import { PanelHost } from './PanelHost.tsx'
import { showPart } from './partWindow.ts'
import { ToolBar } from './ToolBar.tsx'

/** How long a model may take before the page says that it is loading. */
const PATIENCE = 300

/**
 * A touch screen of at most 640 CSS pixels in width; a narrow window used with a mouse does not
 * match.
 */
const TELEPHONE = '(pointer: coarse) and (max-width: 640px)'

/** A model with its tools. The viewer draws on the canvas; everything round it is this page's. */
export function ViewerPage({ host, tools }: { host: ViewerHost; tools: GatheredTools }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const viewCube = useRef<HTMLDivElement>(null)
  const [view, setView] = useState<FileView>()
  // Kept by useMemo so that drawing this page again does not give every reader of the context a
  // new value.
  const context = useMemo(() => view && { view, tools }, [view, tools])

  useEffect(() => {
    if (!canvas.current || !viewCube.current) return
    const { clientWidth: width, clientHeight: height } = canvas.current
    // The host is spread last, so an isMobile of its own wins over the media query. The arrow
    // function reads made only when it is called, which must be after the constructor has
    // returned.
    const made: FileView = new FileView(
      withAnswers({ isMobile: matchMedia(TELEPHONE).matches, ...host }, () => made),
      { width, height, canvas: canvas.current, viewCube: viewCube.current },
      tools.features,
    )
    window.VelmoraViewer = made
    const address = new URLSearchParams(location.search)
    showPart(made, address.get('part'))
    if (address.has('frames')) made.frameRate.value = 0
    // Set before init() has finished, so that the toolbar and the loading notice are there while
    // the model loads.
    setView(made)
    // The kept camera is restored only after init() and only if fullLoad is set by then.
    void made.init().then(() => made.fullLoad && returnCamera(made))
    const leave = keepCamera(made)
    // Runs before the next view is made and when the page goes: first the keeping of the camera
    // ends, then the view lets go of its listeners.
    return () => {
      leave()
      made.removeListener()
    }
  }, [host, tools])

  useEffect(() => {
    // The signal ends what followHolds set up on the document, which outlives this component.
    const stop = new AbortController()
    followHolds(document, stop.signal)
    return () => stop.abort()
  }, [])

  return (
    <main className="viewer">
      <header className="viewer-bar">
        <h1>{host.fileInfo.name}</h1>
        {context && (
          <ViewerContext value={context}>
            <ToolBar />
          </ViewerContext>
        )}
      </header>
      <div className="viewer-stage">
        <canvas ref={canvas} className="viewer-canvas" />
        <div ref={viewCube} className="viewer-cube" />
        {context && (
          <ViewerContext value={context}>
            <Loading />
            <MouseTip />
            <PanelHost />
          </ViewerContext>
        )}
      </div>
    </main>
  )
}

function Loading() {
  const text = useText()
  const view = useViewer()
  const isLoading = useObservable(view.viewerStore.loadingState)
  const { speed, minute, second } = useObservable(view.downloadState)
  const [isSlow, setSlow] = useState(false)
  useEffect(() => {
    if (!isLoading) return
    // A model that takes 200 ms shows no notice at all; one that takes 2 s shows it after the
    // first 300 ms. The cleanup also resets isSlow, so the next load waits afresh.
    const timer = setTimeout(() => setSlow(true), PATIENCE)
    return () => {
      clearTimeout(timer)
      setSlow(false)
    }
  }, [isLoading])
  if (!isLoading || !isSlow) return null
  return (
    <div className="viewer-loading" role="status">
      {text('viewer3d.page.loading')}
      {speed && <span>{speed}</span>}
      {minute + second > 0 && <span>{text('viewer3d.page.left', { minute, second })}</span>}
    </div>
  )
}

/** Follows the pointer and says what the tool in use waits for. */
function MouseTip() {
  const text = useText()
  const view = useViewer()
  const { tip, warning } = useObservable(view.viewerStore.mouseTip)
  const element = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const follow = ({ clientX, clientY }: MouseEvent) => {
      // Written straight to the element, since going through state would render on every move. The
      // 16 pixels keep the tip from lying under the pointer.
      if (element.current) element.current.style.translate = `${clientX + 16}px ${clientY + 16}px`
    }
    // A finger comes down without a move.
    const ways = ['pointermove', 'pointerdown'] as const
    for (const way of ways) document.addEventListener(way, follow)
    return () => {
      for (const way of ways) document.removeEventListener(way, follow)
    }
  }, [])
  // The element stays in the document while hidden, so it goes on following and is in the right
  // place when a text appears.
  return (
    <div ref={element} className="viewer-tip" hidden={!tip && !warning}>
      {warning && <strong>{text(warning)}</strong>}
      {tip && <span>{text(tip)}</span>}
    </div>
  )
}
