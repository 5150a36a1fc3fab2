import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** In an empty drawing the command line says how to begin, until something is drawn. */
export function showFirstPrompt(editor: VelmoraEditor2d): (() => void) | undefined {
  const { drawing, inputViewController: input, intl } = editor
  if (drawing.mode === DrawingMode.read || drawing.entities().length) return undefined
  const show = (text: string) => {
    input.setInitInfo(text)
    if (!editor.hasActiveCmd) input.onCmdEnd()
  }
  show(intl.formatMessage('tips.emptyDrawing'))
  const end = drawing.events.onCompleteCommit.addEventListener(() => {
    if (!drawing.entities().length) return
    end()
    show('')
  })
  return end
}
