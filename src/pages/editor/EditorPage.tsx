import { useCallback, useState } from 'react'
import { UserError } from '#common/program/notify.ts'
import { useEvent, usePage } from '#ui/kit/context.ts'
import { EditorFrame } from '#ui/frame/EditorFrame.tsx'
import { registerDrawingQuery } from './queries.ts'

/** How browsers tell that an answer did not come, or not to its end. Other errors of this kind have nothing to do with it. */
const brokenOff = /fetch|network|load failed|body stream|connection/i

/** What a failure to open a drawing means to the user. */
function problemOf(error: unknown): string {
  if (error instanceof UserError) return error.messageId
  const { status, name, message = '' } = error as { status?: number; name?: string; message?: string }
  if (status === 403 || status === 404 || status === 410) return 'tips.openDrawing.notFound'
  if (name === 'TransportError' || (name === 'TypeError' && brokenOff.test(message))) return 'tips.openDrawing.noAnswer'
  // What only a record can cause that is not as it should be.
  return name === 'TypeError' || name === 'RangeError' ? 'tips.openDrawing.damaged' : 'tips.openDrawing.failed'
}

/** The drawing that the address names, in its editor. */
export default function EditorPage() {
  const { app } = usePage()
  const [problem, setProblem] = useState<string>()

  const start = useCallback(() => {
    setProblem('tips.openDrawing.none')
    registerDrawingQuery(app, (drawingId) => {
      window.name = drawingId
      setProblem(undefined)
      app.loadDrawing(drawingId).catch((error) => {
        console.error(error)
        setProblem(problemOf(error))
      })
    })
    app.queries.run(location.search)
  }, [app])

  const followTabs = useCallback(() => {
    for (const { drawingView } of app.editors) {
      if (drawingView === app.drawingView) drawingView.cursor.createPreviewApplication(drawingView.canvasElement)
      else drawingView.cursor.removeTopGpuApp()
    }
  }, [app])
  useEvent(app.events.activeEditorChanged, followTabs)

  return <EditorFrame onReady={start} problem={problem} onRetry={() => location.reload()} />
}
