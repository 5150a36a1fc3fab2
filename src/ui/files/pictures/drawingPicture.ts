import { isPrinted } from '#commands/print/content.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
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
  const bounded = drawing.entities().filter((entity) => isPrinted(entity) && !entity.isUnbounded)
  if (!bounded.length) return undefined
  const { minX, minY, maxX, maxY } = mergeExtents(bounded.map((entity) => entity.bbox()))
  const region = { x: minX, y: maxY, width: maxX - minX || 1, height: maxY - minY || 1 }
  const scale = Math.min(WIDTH / region.width, HEIGHT / region.height)
  const isSeen = (entity: (typeof bounded)[number]) => {
    const box = entity.bbox()
    return Math.max(box.maxX - box.minX, box.maxY - box.minY) * scale > 0.5
  }
  const seen = bounded.filter(isSeen).sort((a, b) => a.order - b.order)

  // The first stroke on a canvas of another kind waits for whatever the graphics processor is doing.
  await view.whenPainted()
  if (isBusy()) return undefined
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(region.width * scale) + 2 * MARGIN * FINENESS
  canvas.height = Math.ceil(region.height * scale) + 2 * MARGIN * FINENESS
  // The graphics processor would be busy with the strokes of a large drawing for a minute, and the drawing itself wait.
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) return undefined
  context.fillStyle = GROUND
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.scale(FINENESS, FINENESS)
  const margin = { x: MARGIN, y: MARGIN }
  const paper: Paper = { width: canvas.width / FINENESS, height: canvas.height / FINENESS, margin, overhang: MARGIN }
  let slice = FIRST_SLICE
  for (let i = 0; i < seen.length; ) {
    await whenIdle()
    if (isBusy()) return undefined
    const start = performance.now()
    const copies = seen.slice(i, i + slice)
    i += slice
    const [page] = await layOut([{ copies, region, paper, hasWeights: false }])
    page.paint(new ScreenSurface(context, await picturesOf(page)))
    // Browsers put strokes off until somebody looks, and would do all of them in one go.
    context.getImageData(0, 0, 1, 1)
    // A dimension takes as long as a hundred lines.
    const share = PAINTING_TIME / Math.max(1, performance.now() - start)
    slice = Math.ceil(slice * Math.min(2, share))
  }
  return new Promise((resolve) => canvas.toBlob((blob) => resolve(blob ?? undefined), 'image/png'))
}
