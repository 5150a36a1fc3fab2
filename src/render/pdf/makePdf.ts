import PDFDocument from 'pdfkit'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDrawn } from '#database/entities/block/content.ts'
import { PrecisionLevel } from '#database/core/objects/enums.ts'
import { DbFontStore } from '#database/entities/text/fontStore.ts'
import { glyphSource } from '#database/entities/text/glyphs.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { bboxOfPoints } from '../clip.ts'
import { coarsePictures } from './coarsePictures.ts'
import { PdfSurface } from './pdfSurface.ts'
import { loadPictures } from './pictures.ts'
import { type Part, paintPart, type Placement, PlotRenderer, type Restyle } from './plotRenderer.ts'
import type { Picture, Surface } from './surface.ts'

export interface Paper {
  /** In millimetres. */
  width: number
  height: number
  /** What a printer leaves empty at the left and right, and at the top and bottom. */
  margin?: Point
  /** Drawing units on a millimetre; without it the region is as large as it fits. */
  unitsPerMm?: number
  /** In the middle of the sheet; else in its lower left corner. */
  isCentered?: boolean
  isUpsideDown?: boolean
  /** How far the lines on the edge of the region may reach beyond it, in millimetres. */
  overhang?: number
}

/** What a window of a sheet shows of the model. */
export interface SheetWindow {
  copies: readonly DbEntity[]
  /** From the model to the sheet. */
  matrix: MatrixRecord
  border: Point[]
  /** Its place among the copies of the sheet. */
  order: number
}

export interface PdfPage {
  /** From the lowest to the topmost. */
  copies: readonly DbEntity[]
  /** Its upper left corner; `angle`, in radians, turns it about that. */
  region: Rect & { angle?: number }
  paper: Paper
  /** Whether lines are as thick as they should be; by default each copy says so by `isShowOutline`. */
  hasWeights?: boolean
  /** How the plot style changes the look of a copy and of everything in it. */
  restyle?(copy: DbEntity): Restyle | undefined
  /** From the lowest to the topmost. */
  windows?: readonly SheetWindow[]
}

const POINTS_PER_MM = 72 / 25.4
/** At which curves have to look round. */
const DOTS_PER_MM = 12

/** Drawing units on a millimetre, so that the region is as large as the paper has room. */
export function fittingUnits({ region, paper }: Pick<PdfPage, 'region' | 'paper'>): number {
  const { width, height, margin = { x: 0, y: 0 } } = paper
  return Math.max(region.width / (width - 2 * margin.x), region.height / (height - 2 * margin.y)) || 1
}

/** From the drawing to the paper, and the rectangle of the paper that is printed on. */
export function placeOnPaper({ region, paper }: Pick<PdfPage, 'region' | 'paper'>): {
  matrix: Matrix
  border: Point[]
} {
  const { width, height, margin = { x: 0, y: 0 }, isCentered, isUpsideDown, overhang = 0 } = paper
  const unitsPerMm = paper.unitsPerMm || fittingUnits({ region, paper })
  const size = { width: region.width / unitsPerMm, height: region.height / unitsPerMm }
  const left = isCentered ? (width - size.width) / 2 : margin.x
  const top = isCentered ? (height - size.height) / 2 : height - margin.y - size.height
  const matrix = new Matrix()
    .translate(-region.x, -region.y)
    .rotate(-(region.angle ?? 0))
    .scale(1 / unitsPerMm, -1 / unitsPerMm)
    .translate(left, top)
  const minX = Math.max(left, margin.x) - overhang
  const maxX = Math.min(left + size.width, width - margin.x) + overhang
  const minY = Math.max(top, margin.y) - overhang
  const maxY = Math.min(top + size.height, height - margin.y) + overhang
  const border = [
    { x: minX, y: minY },
    { x: maxX, y: minY },
    { x: maxX, y: maxY },
    { x: minX, y: maxY },
  ]
  if (!isUpsideDown) return { matrix, border }
  const turn = new Matrix().scale(-1, -1).translate(width, height)
  return { matrix: matrix.prepend(turn), border: border.map((p) => turn.apply(p)) }
}

interface Drawn extends Pick<Placement, 'hasWeights' | 'restyle'> {
  part: Part
  order: number
}

function drawAll(
  renderer: PlotRenderer,
  copies: readonly DbEntity[],
  matrix: MatrixRecord,
  { hasWeights, restyle }: Pick<PdfPage, 'hasWeights' | 'restyle'>,
): Drawn[] {
  const scale = Matrix.calcScaleValue(matrix) * DOTS_PER_MM
  const options = { width: 1000, height: 1000, scale, precisionLevel: PrecisionLevel.high, isPrint: true }
  return copies
    .filter((copy) => isDrawn(copy, options))
    .map((copy) => ({
      part: copy.draw(renderer, options) as Part,
      order: copy.order,
      hasWeights: hasWeights ?? copy.isShowOutline ?? Boolean(copy.drawing.systemVariable.lwdisplay),
      restyle: restyle?.(copy),
    }))
}

/** A page that can be painted on any surface. */
export interface LaidOutPage {
  paper: Paper
  pictures: ReadonlyMap<string, Picture>
  paint(surface: Surface): void
}

/** Draws all pages, and fetches the pictures on them. */
export async function layOut(pages: readonly PdfPage[]): Promise<LaidOutPage[]> {
  const renderer = new PlotRenderer()
  const drawn = pages.map((page) => {
    const { matrix, border } = placeOnPaper(page)
    const windows = (page.windows ?? []).map((window) => {
      const inside = matrix.clone().append(window.matrix)
      return {
        edge: window.border.map((p) => matrix.apply(p)),
        order: window.order,
        inside,
        parts: drawAll(renderer, window.copies, inside, page),
      }
    })
    return { page, matrix, border, windows, parts: drawAll(renderer, page.copies, matrix, page) }
  })
  const pictures = await loadPictures(renderer.sources)
  return drawn.map(({ page, matrix, border, windows, parts }) => {
    const drawing = (page.copies[0] ?? page.windows?.find(({ copies }) => copies.length)?.copies[0])?.drawing
    const glyphs = glyphSource((drawing?.fontStore as DbFontStore | undefined) ?? DbFontStore.getInstance())
    return {
      paper: page.paper,
      pictures,
      paint(surface) {
        const onPaper = { surface, glyphs, pictures, seen: bboxOfPoints(border) }
        const paintAll = (list: readonly Drawn[], at: MatrixRecord) => {
          for (const { part, hasWeights, restyle } of list)
            paintPart(part, { ...onPaper, matrix: at, hasWeights, restyle })
        }
        surface.clip([border], () => {
          let painted = 0
          for (const { edge, order, inside, parts: seen } of windows) {
            const next = parts.findIndex((part, i) => i >= painted && part.order >= order)
            const below = parts.slice(painted, next < 0 ? undefined : next)
            painted += below.length
            paintAll(below, matrix)
            surface.clip([edge], () => paintAll(seen, inside))
          }
          paintAll(parts.slice(painted), matrix)
        })
      },
    }
  })
}

/** A document of these pages. Everything that can be is a vector, letters are outlines.
 * Pictures have as many dots on an inch as wanted, or all that they have. */
export async function makePdf(pages: readonly PdfPage[], dpi = 0): Promise<Uint8Array<ArrayBuffer>> {
  const laidOut = await layOut(pages)
  // Letters are outlines, so it needs no font of its own.
  const doc = new PDFDocument({ autoFirstPage: false, font: null as never, margin: 0 })
  const pieces: Uint8Array<ArrayBuffer>[] = []
  const done = new Promise<void>((resolve, reject) => {
    doc.on('data', (piece: Uint8Array<ArrayBuffer>) => pieces.push(piece))
    doc.on('end', resolve)
    doc.on('error', reject)
  })
  const images = new Map<Picture, unknown>()
  const coarse = dpi ? await coarsePictures(laidOut, dpi) : []
  for (const [picture, bytes] of coarse) images.set(picture, (doc as any).openImage(bytes))
  for (const { paper, paint } of laidOut) {
    doc.addPage({ size: [paper.width * POINTS_PER_MM, paper.height * POINTS_PER_MM], margin: 0 })
    doc.scale(POINTS_PER_MM)
    paint(new PdfSurface(doc, images))
  }
  doc.end()
  await done
  return new Uint8Array(await new Blob(pieces).arrayBuffer())
}
