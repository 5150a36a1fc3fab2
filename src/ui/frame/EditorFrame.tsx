import { type KeyboardEvent, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { ProgressRecord } from '#editor/editor/events.ts'
import { BarContext, BarState } from '../bars/barState.ts'
import { leftBarWidth } from '../bars/leftBarWidth.ts'
import { useEvent, useEventValue, usePage } from '../kit/context.ts'
// The empty frame has the size of the full one.
import '../bars/leftBar.css'
import '../bars/ribbon.css'
import './frame.css'
import './statusBar.css'
import { useFrameParts } from './frameParts.ts'
import { LoadingView } from './LoadingView.tsx'
import { initialLoading, nextLoading } from './loadingState.ts'
import { setSystemInfoFromRemove } from './systemInfo.ts'

export interface EditorFrameProps {
  /** Runs once the page has a place for canvases. */
  onReady(): void
  /** Why there is no drawing, as a message identifier. */
  problem?: string
  onRetry(): void
}

/** Whoever came to a button or list with Tab returns to the drawing. An open list closes, and the command goes on. */
function leaveOnEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape') return
  const field = (event.target as HTMLElement).closest<HTMLElement>('a, button, [role=combobox]')
  if (field?.matches('[role=combobox][aria-expanded=true]')) event.stopPropagation()
  field?.blur()
}

/** Everything around the canvas. Features put their panels into its slots. */
export function EditorFrame({ onReady, problem, onRetry }: EditorFrameProps) {
  const { app, dialogs, state } = usePage()
  const [bars] = useState(() => new BarState(app, state))
  const hasRibbon = useEventValue(bars.changed, () => !bars.isSimple && !bars.isFolded)
  const owner = useRef<HTMLDivElement>(null)
  const [loading, setLoading] = useState(initialLoading)
  const { bars: first, tools, panels, speak } = useFrameParts(app, dialogs, problem !== undefined)

  useLayoutEffect(() => {
    app._canvasOwner = owner.current ?? undefined
    // Making an editor takes about as long as making this frame.
    const timer = setTimeout(onReady)
    return () => clearTimeout(timer)
  }, [app, onReady])
  useEffect(() => {
    if (state) setSystemInfoFromRemove(app.apiService, state).catch((error) => console.warn(error))
  }, [app, state])

  const { loadingView } = app.appSetting.appUIVisibleConfig
  const follow = useCallback(
    (progress: ProgressRecord) => {
      const show = () => setLoading((state) => nextLoading(state, progress, loadingView))
      // The cover over the canvas goes with the frame that draws the picture, and before the first click.
      if (progress.isPictured || progress.percentage === 100) flushSync(show)
      else show()
      if (!progress.drawingName || progress.isExternal) return
      state?.set('drawingName', progress.drawingName)
      if (app.appSetting.isChangeTitle) document.title = progress.drawingName
    },
    [app, state, loadingView],
  )
  useEvent(app.events.drawingLoadingProgress, follow)
  useEvent(
    app.events.cacheRenderCompleted,
    useCallback(() => setLoading((state) => ({ ...state, pictured: state.drawing })), []),
  )

  const frame = (
    <div className="editor-frame" role="presentation" aria-busy={!panels} onKeyDown={leaveOnEscape}>
      {first ? <first.Header /> : <header className="editor-header" />}
      {hasRibbon && (tools ? <tools.Ribbon /> : <div className="ribbon" />)}
      {panels && <panels.Slot name="frame.tools" />}
      <main className="editor-main">
        {tools ? <tools.LeftBar /> : <aside className="left-bar" style={{ width: leftBarWidth() }} />}
        {panels && <panels.Slot name="frame.left" />}
        <div className="editor-canvas dark" ref={owner} />
        <div className="canvas-edge">{tools && <tools.AnnotateSwitch />}</div>
        {tools && <tools.RightBar />}
        {panels && (
          <>
            <panels.Slot name="frame.comments" />
            <panels.Slot name="frame.right" />
            <panels.BottomCustomToolBar />
            <panels.FloatingBars />
            <panels.PadCommandBar />
            <panels.ViewCubePanel />
          </>
        )}
        {loading.drawing && <LoadingView loading={loading} />}
        {problem && first && <first.ProblemView problem={problem} onRetry={onRetry} />}
      </main>
      {panels && <panels.Slot name="frame.commandLine" />}
      {first ? <first.StatusBar /> : <footer className="editor-status" />}
      {panels && (
        <>
          <panels.ToolHints />
          <panels.Slot name="frame.files" />
        </>
      )}
      {first && <first.PageWidgets onReady={speak} />}
    </div>
  )
  return <BarContext value={bars}>{frame}</BarContext>
}
