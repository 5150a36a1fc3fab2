import { UserError } from '#common/program/notify.ts'
import { sheetOf } from '#commands/print/papers.ts'
import { NO_WINDOW } from '#commands/print/printWindow.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Rect } from '#geometry/base/types.ts'
import { makePdf, type Paper, type PdfPage } from '#render/pdf/makePdf.ts'
import { makeSvg } from '#render/svg/makeSvg.ts'
import { limitOf, OVERHANG, pagesOf, type PrintJob, type PrintView, regionsOf } from '../print/pages.ts'
import { defaultParams } from '../print/pageSetting.ts'

export interface ShownDrawing {
  drawing: DbDrawing
  drawingView: PrintView
}

const MODEL_PAPER = 'A3 full'
/** Readers take no longer pages, in millimetres. */
const LONGEST = 5000

/** Room for what lies on the edge of the model. */
const edge = { margin: { x: OVERHANG, y: OVERHANG }, overhang: OVERHANG }

/** A sheet is as large as it was drawn; the model fits on a page. */
function paperOf({ width, height }: Rect, isSheet: boolean): Paper {
  if (isSheet && Math.max(width, height) <= LONGEST) return { width, height, unitsPerMm: 1 }
  return { ...sheetOf(MODEL_PAPER, width >= height), ...edge, isCentered: true }
}

/** Everything on the open sheet, else in the model, as it lies in the view; the paper may be named. */
export function drawingPage({ drawing, drawingView: view }: ShownDrawing, size?: string): PdfPage {
  const job: PrintJob = { drawing, view, params: defaultParams, frames: [], windowSize: NO_WINDOW, polygonPts: [] }
  const regions = regionsOf(job)
  const limit = regions.length ? limitOf(drawing, regions) : 'nothing'
  if (limit) throw new UserError(`tips.print.${limit}`)
  const [page] = pagesOf(job, undefined)
  const { region } = page
  const sheet = size && { ...sheetOf(size, region.width >= region.height), isCentered: true, overhang: OVERHANG }
  return { ...page, paper: sheet || paperOf(region, Boolean(drawing.activeLayout)) }
}

/** A picture is as large as what it shows. */
export function cutPaper({ region, paper }: Pick<PdfPage, 'region' | 'paper'>): Paper {
  const { width, height, margin = { x: 0, y: 0 }, overhang } = paper
  const room = { width: width - 2 * margin.x, height: height - 2 * margin.y }
  const unitsPerMm = paper.unitsPerMm ?? Math.max(region.width / room.width, region.height / room.height)
  return {
    width: region.width / unitsPerMm + 2 * margin.x,
    height: region.height / unitsPerMm + 2 * margin.y,
    unitsPerMm,
    margin,
    overhang,
  }
}

export async function pdfOf(shown: ShownDrawing, size?: string): Promise<Blob> {
  return new Blob([await makePdf([drawingPage(shown, size)])], { type: 'application/pdf' })
}

export function svgOf(shown: ShownDrawing): Promise<Blob> {
  const page = drawingPage(shown)
  return makeSvg({ ...page, paper: cutPaper(page) })
}
