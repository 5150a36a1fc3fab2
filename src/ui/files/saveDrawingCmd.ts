import { tell } from '#common/notify.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import type { DownloadPort } from '#editor/ports.ts'
import type { ShownDrawing } from './drawingPage.ts'

/** A name of a drawing, as a file may be called. */
export const fileNameOf = (name: unknown, type: string): string =>
  `${
    String(name ?? '')
      // biome-ignore lint/suspicious/noControlCharactersInRegex: no file name has them
      .replace(/[\\/:*?"<>|\u0000-\u001f]+/g, ' ')
      .trim()
      .slice(0, 200) || 'drawing'
  }.${type}`

/** Not fetched when it first runs, as others are: the browser shows where to save only within the click. */
abstract class SaveDrawingCmd extends BaseCmd {
  protected abstract readonly type: 'pdf' | 'svg'

  override onEnd(): void {
    const { type, drawing } = this
    // Before anybody is asked where to put it.
    if (!(drawing.activeLayout ?? drawing).entities().length) {
      tell('tips.svgEmpty', {}, 'error')
      return
    }
    const editor = this.editor as typeof this.editor & ShownDrawing & { downloads?: DownloadPort }
    const drawingId = drawing.id as string
    void editor.downloads?.initNotification({
      drawingId,
      type,
      fileName: fileNameOf(drawing.attrs.name, type),
      async exportDrawing() {
        void editor.downloads?.notify({ drawingId, type, stage: 3 })
        const { pdfOf, svgOf } = await import('./drawingPage.ts')
        return type === 'pdf' ? pdfOf(editor) : svgOf(editor)
      },
    })
  }
}

export class SavePdfCmd extends SaveDrawingCmd {
  protected readonly type = 'pdf'
}
export class SaveSvgCmd extends SaveDrawingCmd {
  protected readonly type = 'svg'
}
