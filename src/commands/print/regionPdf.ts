import { tell } from '#common/notify.ts'
import { openDownloadDialog } from '#common/page.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { makePdf } from '#render/pdf/makePdf.ts'
import { contentWithin } from './content.ts'
import type { RegionExport } from './exportRegionPdfCmd.ts'
import { sheetOf } from './papers.ts'
import { boxOfRegion, regionOf } from './printWindow.ts'

/** Long enough for the browser to take the file over. */
const TAKEN = 10_000

/** A name that was typed, as a file may be called. */
export const pdfName = (name: string): string => `${name.replace(/[\\/:*?"<>|]+/g, ' ').trim() || 'drawing'}.pdf`

/** The region as large as it fits on its sheet, as a download. */
export async function downloadRegion(drawing: DbDrawing, record: RegionExport): Promise<void> {
  const region = regionOf(record)
  const paper = { ...sheetOf(record.template, region.width >= region.height), isCentered: true }
  try {
    const content = contentWithin(drawing, boxOfRegion(region))
    const bytes = await makePdf([{ ...content, region, paper, hasWeights: true }])
    const name = pdfName(record.fileName || drawing.attrs.name || '')
    openDownloadDialog(new Blob([bytes], { type: 'application/pdf' }), name, TAKEN)
  } catch (error) {
    console.error('The region could not be exported', error)
    tell('tips.print.failed', {}, 'error')
  }
}
