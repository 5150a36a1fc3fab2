import { tell } from '#common/program/notify.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { fileNameOf } from '#commands/print/pdfName.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DownloadPort } from '#editor/ports.ts'
import type { ShownDrawing } from './drawingPage.ts'

/** Not fetched when it first runs, as others are: the browser shows where to save only within the click. */
abstract class SaveDrawingCmd extends BaseCmd {
  protected abstract readonly type: 'pdf' | 'svg' | 'vmd'
  protected abstract make(shown: ShownDrawing): Promise<Blob>

  override onEnd(): void {
    const { type, drawing } = this
    // Before anybody is asked where to put it.
    if (type !== 'vmd' && !(drawing.activeLayout ?? drawing).entities().length) {
      tell('tips.svgEmpty', {}, 'error')
      return
    }
    const editor = this.editor as typeof this.editor & ShownDrawing & { downloads?: DownloadPort }
    const drawingId = drawing.id as string
    void editor.downloads?.initNotification({
      drawingId,
      type,
      fileName: fileNameOf(drawing.attrs.name, type),
      exportDrawing: () => {
        void editor.downloads?.notify({ drawingId, type, stage: 3 })
        return this.make(editor)
      },
    })
  }
}

export class SavePdfCmd extends SaveDrawingCmd {
  protected readonly type = 'pdf'
  protected make = async (shown: ShownDrawing) => (await import('./drawingPage.ts')).pdfOf(shown)
}
export class SaveSvgCmd extends SaveDrawingCmd {
  protected readonly type = 'svg'
  protected make = async (shown: ShownDrawing) => (await import('./drawingPage.ts')).svgOf(shown)
}
/** For the desktop program, which shows it without a server. */
export class SavePackageCmd extends SaveDrawingCmd {
  protected readonly type = 'vmd'
  protected make = async ({ drawing }: ShownDrawing) =>
    (await import('./drawingPackage.ts')).packageOf(drawing, ApiService.instance.http)
}
