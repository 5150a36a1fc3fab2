import { MAX_SELECT_ENTITY_NUM_FOR_BATCH } from '#common/limits.ts'
import { contentWithin, isPrinted, printedWithin, type SeenSheet } from '#commands/print/content.ts'
import { fullPaper, roomyPaper, sheetOf } from '#commands/print/papers.ts'
import { boxOfRegion, hasWindow, type PrintWindow, regionOf } from '#commands/print/printWindow.ts'
import { rectOnScreen } from '#commands/selection/selectionArea.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbFrame } from '#database/entities/block/reference.ts'
import { countPointsBbox, bboxToPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Rect } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { fittingUnits, type PdfPage } from '#render/pdf/makePdf.ts'
import { type DlgParams, unitsPerMm } from './pageSetting.ts'
import { type ColorMap, restyleOf } from './pens.ts'

export interface PrintView {
  readonly canvasSize: { width: number; height: number }
  readonly sheet: SeenSheet
  /** Of the sheet, also while somebody works in one of its viewports. */
  getTransform(): MatrixRecord
}

export interface PrintJob extends PrintWindow {
  drawing: DbDrawing
  view: PrintView
  params: DlgParams
  frames: readonly DbEntity[]
}

/** Wider regions lose their details to the numbers of a page. */
const MAX_WIDTH = 1e7
const SMALLEST = 1e-5
/** How far thick lines, and letters in lines, reach beyond what is measured, in millimetres. */
export const OVERHANG = 4

const twistOf = ({ a, c }: MatrixRecord): number => Math.atan2(c, a)

/** The rectangle, upright in the view, around everything. */
export function rangeRect(boxes: readonly Bbox[], angle: number): Rect {
  const corners = boxes.flatMap(bboxToPoints).map((p) => rotateVector(p, -angle))
  const { minX, minY, maxX, maxY } = countPointsBbox(corners)
  const more = maxX - minX < SMALLEST || maxY - minY < SMALLEST ? 1 : 0
  const corner = rotateVector({ x: minX - more, y: maxY + more }, angle)
  return { ...corner, width: maxX - minX + 2 * more, height: maxY - minY + 2 * more, ...(angle && { angle }) }
}

const shownEntities = (drawing: DbDrawing): DbEntity[] => drawing.activeLayout?.entities() ?? drawing.entities()

/** What is printed, a rectangle for each page. */
export function regionsOf({
  drawing,
  view,
  params,
  frames,
  ...window
}: Omit<PrintJob, 'params'> & { params: Pick<DlgParams, 'printRegion'> }): Rect[] {
  const matrix = view.getTransform()
  if (params.printRegion === 'continuous') return frames.map((frame) => rangeRect([frame.bbox()], 0))
  if (params.printRegion === 'window') return hasWindow(window.windowSize) ? [regionOf(window)] : []
  if (params.printRegion === 'display') {
    const { width, height } = view.canvasSize
    const back = Matrix.create(matrix).inverse()
    return [rectOnScreen(back.apply({ x: 0, y: 0 }), back.apply({ x: width, y: height }), matrix)]
  }
  const bounded = shownEntities(drawing).filter((entity) => isPrinted(entity) && !entity.isUnbounded)
  const boxes = bounded.map((entity) => entity.bbox())
  return boxes.length ? [rangeRect(boxes, twistOf(matrix))] : []
}

type Counted = DbEntity & { getChildrenSize?(): number }

/** Whether there is more in it than a browser can lay out while somebody waits; nothing when it will do. */
export function limitOf(drawing: DbDrawing, regions: readonly Rect[]): 'range' | 'number' | undefined {
  if (regions.some(({ width, height }) => Math.max(width, height) > MAX_WIDTH)) return 'range'
  const around = mergeBboxArray(regions.map(boxOfRegion))
  let count = 0
  for (const entity of printedWithin(drawing, drawing.activeLayout ?? drawing, around) as Counted[])
    count += 1 + (entity.existBlock() ? (entity.getChildrenSize?.() ?? 0) : 0)
  return count >= MAX_SELECT_ENTITY_NUM_FOR_BATCH ? 'number' : undefined
}

const paperOf = ({ params }: PrintJob, region: Rect) => {
  // Title blocks lie as they are drawn, whatever the other pages do.
  const isLandscape = params.printRegion === 'continuous' ? region.width >= region.height : params.isLandscape
  return sheetOf(params.drawingSize, isLandscape)
}

/** The scale at which the first page comes out when it is to fit, such as "1:113". */
export function fittedScale(job: PrintJob, [region]: readonly Rect[]): string | undefined {
  if (!region?.width || !region.height) return undefined
  const units = fittingUnits({ region, paper: paperOf(job, region) })
  const short = (value: number) => String(Number(value.toPrecision(3)))
  return units < 0.995 ? `${short(1 / units)}:1` : `1:${short(units)}`
}

const drawnOnSheet = ({ activeLayout }: DbDrawing): DbEntity[] =>
  activeLayout?.entities().filter((entity) => isPrinted(entity) && !entity.isUnbounded) ?? []

export const titleBlocksOnSheet = (drawing: DbDrawing): DbEntity[] => drawnOnSheet(drawing).filter(isDbFrame)

/**
 * What a sheet is printed with, so that its scales are true: the paper for which its title block was made, else the
 * smallest one that has room for it, at its full size.
 */
export function startOnSheet(drawing: DbDrawing): { params: Partial<DlgParams>; frames: DbEntity[] } | undefined {
  const entities = drawnOnSheet(drawing)
  const frames = entities.filter(isDbFrame)
  const [first] = frames
  const boxes = (first ? [first] : entities).map((entity) => entity.bbox())
  if (!boxes.length) return undefined
  const { width, height } = rangeRect(boxes, 0)
  const drawingSize = fullPaper(width, height) ?? (first ? undefined : roomyPaper(width, height))
  if (!drawingSize) return undefined
  const size = { drawingSize, isLandscape: width >= height, fullOfDrawings: false, scale: '1:1', printOffset: true }
  return { params: { ...size, printRegion: first ? 'continuous' : 'extents' }, frames }
}

/** Nothing is copied and nothing changes: pens work while a page is painted. */
export function pagesOf(job: PrintJob, pens: ColorMap | undefined): PdfPage[] {
  const { drawing, view, params } = job
  return regionsOf(job).map((region) => ({
    ...contentWithin(drawing, boxOfRegion(region), undefined, view.sheet),
    region,
    hasWeights: params.lineWeight,
    restyle: (copy) => restyleOf(copy, pens),
    paper: {
      ...paperOf(job, region),
      unitsPerMm: unitsPerMm(params),
      isCentered: params.printOffset,
      isUpsideDown: params.upsideDown,
      // Nothing else lies there.
      overhang: params.printRegion === 'extents' ? OVERHANG : 0,
    },
  }))
}
