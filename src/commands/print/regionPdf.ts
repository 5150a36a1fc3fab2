/*
 * Makes a one-page PDF of a region of the drawing. The sheet comes from the template of the record
 * and lies the way the region does, a square one across.
 */
import { UserError } from '#common/program/notify.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { makePdf } from '#render/pdf/makePdf.ts'
import { contentWithin, type SeenSheet } from './content.ts'
import type { RegionExport } from './exportRegionPdfCmd.ts'
import { sheetOf } from './papers.ts'
import { boxOfRegion, regionOf } from './printWindow.ts'

export { pdfName } from './pdfName.ts'

/** The region as large as it fits on its sheet. */
export async function regionPdf(drawing: DbDrawing, record: RegionExport, seen?: SeenSheet): Promise<Blob> {
  const region = regionOf(record)
  const paper = { ...sheetOf(record.template, region.width >= region.height), isCentered: true }
  try {
    // Content is sought in the upright box around the region, which is larger than a turned
    // region; the page itself gets the region with its angle.
    const content = contentWithin(drawing, boxOfRegion(region), undefined, seen)
    const bytes = await makePdf([{ ...content, region, paper, hasWeights: true }])
    return new Blob([bytes], { type: 'application/pdf' })
  } catch (error) {
    // The user reads one message for whatever failed, and the cause stays attached.
    throw new UserError('tips.print.failed', undefined, { cause: error })
  }
}
