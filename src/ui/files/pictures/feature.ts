import { feature } from '#common/feature.ts'
import { pictureEndpoints } from '#common/protocol/pictures.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { HttpSettings } from '#database/api/httpClient.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { whenIdle } from '#editor/cache/idleTime.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** Milliseconds after the last change. */
const QUIET = 15_000
const AFTER_OPENING = 5000

const silent = { silent: true }

/** Lists show what a drawing looks like: whoever has it open keeps its picture up to date. */
function keepPicture(editor: VelmoraEditor2d): () => void {
  const { drawing } = editor
  const { http } = ApiService.instance
  const path = { id: drawing.id as string }
  let timer: ReturnType<typeof setTimeout>
  let isOver = false
  /** Changed since the last picture. */
  let isOld = false
  let painter: typeof import('./drawingPicture.ts') | undefined
  const isBusy = () => isOver || editor.hasActiveCmd || Boolean(drawing.editingBlockRef)
  const fetchPainter = async () => {
    painter ??= await import('./drawingPicture.ts')
    return painter
  }
  const send = async (picture: Blob, revision: number, settings: HttpSettings = silent): Promise<void> => {
    const body = new FormData()
    body.set('file', picture)
    await http.call(pictureEndpoints.setThumbnail, { path, query: { revision }, body }, settings)
  }

  const renew = async (): Promise<void> => {
    const { revision } = drawing
    const { data } = await http.call(pictureEndpoints.thumbnail, { path, query: {} }, silent)
    // Another window may have been quicker.
    if ((data.revision ?? -1) < revision) {
      const { drawingPicture } = await fetchPainter()
      const { canvas } = editor.drawingView
      const picture = await drawingPicture(drawing, canvas, () => isBusy() || drawing.revision !== revision)
      if (!picture && isBusy()) return soon()
      if (picture) await send(picture, revision)
    }
    if (drawing.revision === revision) isOld = false
  }
  const soon = (time = QUIET) => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      if (isOver || editor.drawingMode !== DrawingMode.edit) return
      if (isBusy()) soon()
      else renew().catch((error) => isOver || console.warn('There is no new picture of the drawing', error))
    }, time)
  }
  const changed = () => {
    isOld = true
    soon()
    // Who leaves has no time to wait for it.
    if (!painter)
      void whenIdle()
        .then(fetchPainter)
        .catch(() => undefined)
  }
  /** Another page is looked at, most often the list. */
  const turnAway = () => {
    if (document.hidden && isOld) soon(0)
  }
  /** The page may be on its way out, so this turn is all there is. */
  const leave = () => {
    if (!isOld || drawing.editingBlockRef || editor.drawingMode !== DrawingMode.edit) return
    const { revision } = drawing
    const sent = painter?.lastPicture(drawing).then((picture) => picture && send(picture, revision, lastOne))
    sent?.catch(() => undefined)
  }
  soon(AFTER_OPENING)
  const off = drawing.events.onCompleteCommit.addEventListener(changed)
  document.addEventListener('visibilitychange', turnAway)
  // When the page has gone, so has the drawing.
  window.addEventListener('beforeunload', leave)
  return () => {
    isOver = true
    clearTimeout(timer)
    off()
    document.removeEventListener('visibilitychange', turnAway)
    window.removeEventListener('beforeunload', leave)
  }
}
const lastOne = { silent: true, keepalive: true }

export default feature({
  // A version never changes, and is in no list.
  mount: (editor: VelmoraEditor2d) =>
    editor.drawing.id && !editor.drawing.sourceDrawingId ? keepPicture(editor) : undefined,
})
