import { feature } from '#common/feature.ts'
import { pictureEndpoints } from '#common/protocol/pictures.ts'
import { ApiService } from '#database/api/apiService.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** Milliseconds after the last change. */
const QUIET = 15_000
const AFTER_OPENING = 5000

/** Lists show what a drawing looks like: whoever has it open keeps its picture up to date. */
function keepPicture(editor: VelmoraEditor2d): () => void {
  const { drawing } = editor
  const { http } = ApiService.instance
  const id = drawing.id as string
  let timer: ReturnType<typeof setTimeout>
  let isOver = false
  const isBusy = () => isOver || editor.hasActiveCmd || Boolean(drawing.editingBlockRef)

  const renew = async (): Promise<void> => {
    const path = { id }
    const silent = { silent: true }
    const { revision } = drawing
    const { data } = await http.call(pictureEndpoints.thumbnail, { path, query: {} }, silent)
    // Another window may have been quicker.
    if ((data.revision ?? -1) >= revision) return
    const { drawingPicture } = await import('./drawingPicture.ts')
    const { canvas } = editor.drawingView
    const picture = await drawingPicture(drawing, canvas, () => isBusy() || drawing.revision !== revision)
    if (!picture) return isBusy() ? soon() : undefined
    const body = new FormData()
    body.set('file', picture)
    await http.call(pictureEndpoints.setThumbnail, { path, query: { revision }, body }, silent)
  }
  const soon = (time = QUIET) => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (isOver || editor.drawingMode !== DrawingMode.edit) return
      if (isBusy()) soon()
      else renew().catch((error) => isOver || console.warn('There is no new picture of the drawing', error))
    }, time)
  }
  soon(AFTER_OPENING)
  const off = drawing.events.onCompleteCommit.addEventListener(() => soon())
  return () => {
    isOver = true
    clearTimeout(timer)
    off()
  }
}

export default feature({
  // A version never changes, and is in no list.
  mount: (editor: VelmoraEditor2d) =>
    editor.drawing.id && !editor.drawing.sourceDrawingId ? keepPicture(editor) : undefined,
})
