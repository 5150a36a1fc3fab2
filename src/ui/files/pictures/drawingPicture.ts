import { isPrinted } from '#commands/print/content.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { whenIdle } from '#editor/cache/idleTime.ts'
import { mergeExtents } from '#geometry/base/bboxMath.ts'
import type { DrawingCanvas } from '#render/canvas.ts'
import { CanvasSurface, picturesOf } from '#render/pdf/canvasSurface.ts'
import { layOut, type Paper } from '#render/pdf/makePdf.ts'
import type { Ink, Shading, Stroke } from '#render/pdf/surface.ts'
import type { Point } from '#geometry/base/types.ts'
import { themes } from '../../kit/theme.ts'

/** In pixels. */
const WIDTH = 640
const HEIGHT = 480
/** Dots on a millimetre of the paper that stands for the picture: lines are as thin as on a printed sheet. */
const FINENESS = 4
const MARGIN = 2
/** Milliseconds of painting before the user has his turn, and the objects with which it begins. */
const PAINTING_TIME = 25
const FIRST_SLICE = 50

const GROUND = themes.light.canvas

/** What is ink or paper on a sheet, as the editor shows it. */
const onScreen: Readonly<Record<string, string>> = { '#000000': '#ffffff', '#ffffff': GROUND }
const lit = <I extends Ink | Stroke>(ink: I): I => ({ ...ink, color: onScreen[ink.color.toLowerCase()] ?? ink.color })

class ScreenSurface extends CanvasSurface {
  override stroke(runs: readonly Point[][], stroke: Stroke): void {
    super.stroke(runs, lit(stroke))
  }
  override fill(rings: readonly Point[][], fill: Ink | Shading, joined?: boolean): void {
    super.fill(rings, 'color' in fill ? lit(fill) : fill, joined)
  }
}

interface Sheet {
  canvas: HTMLCanvasElement
  /** What can be told from a dot, the lowest first. */
  seen: DbEntity[]
  paint(copies: DbEntity[]): Promise<void>
}

function sheetOf(drawing: DbDrawing): Sheet | undefined {
  const bounded = drawing.entities().filter((entity) => isPrinted(entity) && !entity.isUnbounded)
  if (!bounded.length) return undefined
  const { minX, minY, maxX, maxY } = mergeExtents(bounded.map((entity) => entity.bbox()))
  const region = { x: minX, y: maxY, width: maxX - minX || 1, height: maxY - minY || 1 }
  const scale = Math.min(WIDTH / region.width, HEIGHT / region.height)
  const isSeen = (entity: DbEntity) => {
    const box = entity.bbox()
    return Math.max(box.maxX - box.minX, box.maxY - box.minY) * scale > 0.5
  }
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(region.width * scale) + 2 * MARGIN * FINENESS
  canvas.height = Math.ceil(region.height * scale) + 2 * MARGIN * FINENESS
  // The graphics processor would be busy with the strokes of a large drawing for a minute, and the drawing itself wait.
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) return undefined
  const margin = { x: MARGIN, y: MARGIN }
  const paper: Paper = { width: canvas.width / FINENESS, height: canvas.height / FINENESS, margin, overhang: MARGIN }
  let isFresh = true
  return {
    canvas,
    seen: bounded.filter(isSeen).sort((a, b) => a.order - b.order),
    async paint(copies) {
      if (isFresh) {
        context.fillStyle = GROUND
        context.fillRect(0, 0, canvas.width, canvas.height)
        context.scale(FINENESS, FINENESS)
        isFresh = false
      }
      const [page] = await layOut([{ copies, region, paper, hasWeights: false }])
      page.paint(new ScreenSurface(context, await picturesOf(page)))
      // Browsers put strokes off until somebody looks, and would do all of them in one go.
      context.getImageData(0, 0, 1, 1)
    },
  }
}

/**
 * The model in the colours of the editor, as a PNG; nothing when it is empty, or when the user has begun to work meanwhile.
 * Painted a few objects at a time, since nobody waits for it.
 */
export async function drawingPicture(
  drawing: DbDrawing,
  view: Pick<DrawingCanvas, 'whenPainted'>,
  isBusy = () => false,
): Promise<Blob | undefined> {
  // After a large step that takes a while.
  await drawing.dataStore.whenMeasured(() => undefined)
  // The first stroke on a canvas of another kind waits for whatever the graphics processor is doing.
  await view.whenPainted()
  if (isBusy()) return undefined
  const sheet = sheetOf(drawing)
  if (!sheet) return undefined
  const { seen, canvas } = sheet
  let slice = FIRST_SLICE
  for (let i = 0; i < seen.length; ) {
    await whenIdle()
    if (isBusy()) return undefined
    const start = performance.now()
    const copies = seen.slice(i, i + slice)
    i += slice
    await sheet.paint(copies)
    // A dimension takes as long as a hundred lines.
    const share = PAINTING_TIME / Math.max(1, performance.now() - start)
    slice = Math.ceil(slice * Math.min(2, share))
  }
  return new Promise((resolve) => canvas.toBlob((blob) => resolve(blob ?? undefined), 'image/png'))
}

/** More would hold up a page that the user leaves. */
const MOST_AT_ONCE = 3000
/** Bytes that a page may send while it goes. */
const MOST_SENT = 60_000

/**
 * The same of a small drawing, for a page that is being left: it waits for nothing but itself. Pictures in the drawing
 * can't be had so quickly.
 */
export async function lastPicture(drawing: DbDrawing): Promise<Blob | undefined> {
  if (drawing.entities().length > MOST_AT_ONCE) return undefined
  drawing.dataStore.measure()
  const sheet = sheetOf(drawing)
  if (!sheet) return undefined
  await sheet.paint(sheet.seen)
  const whole = bytesOf(sheet.canvas)
  return whole.size > MOST_SENT ? bytesOf(halved(sheet.canvas)) : whole
}

function bytesOf(canvas: HTMLCanvasElement): Blob {
  const letters = atob(canvas.toDataURL('image/png').split(',')[1])
  return new Blob([Uint8Array.from(letters, (letter) => letter.charCodeAt(0))], { type: 'image/png' })
}

function halved(canvas: HTMLCanvasElement): HTMLCanvasElement {
  const half = document.createElement('canvas')
  half.width = canvas.width / 2
  half.height = canvas.height / 2
  half.getContext('2d')?.drawImage(canvas, 0, 0, half.width, half.height)
  return half
}
