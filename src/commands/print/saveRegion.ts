import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DownloadPort } from '#editor/ports.ts'
import type { SeenSheet } from './content.ts'
import type { RegionExport } from './exportRegionPdfCmd.ts'
import { pdfName } from './pdfName.ts'

interface Saving {
  drawing: DbDrawing
  drawingView: { sheet: SeenSheet }
  downloads?: DownloadPort
}

/** The browser asks for the place only within the click on the last corner, so what makes the file is fetched later. */
export function saveRegion({ drawing, drawingView, downloads }: Saving, record: RegionExport): void {
  const notice = { drawingId: drawing.id as string, type: record.fileType }
  void downloads?.initNotification({
    ...notice,
    fileName: pdfName(record.fileName || drawing.attrs.name || ''),
    async exportDrawing() {
      void downloads.notify({ ...notice, stage: 3 })
      const { regionPdf } = await import('./regionPdf.ts')
      return regionPdf(drawing, record, drawingView.sheet)
    },
  })
}
