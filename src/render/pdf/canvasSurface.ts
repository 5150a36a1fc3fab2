/*
 * Draws the strokes, fills and pictures of a page through the 2D context of a canvas. The entry
 * point sizes the canvas, decodes the pictures, lays down white, scales from paper units to pixels
 * and then lets the page paint. Decoding has to finish first because painting is synchronous.
 * Strokes and plain fills leave their settings on the context, so each sets its own colour and
 * cover.
 */
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import type { Ink, Picture, Shading, Stroke, Surface } from './surface.ts'

/** Shows a page on the screen, exactly as it will be printed. */
export class CanvasSurface implements Surface {
  constructor(
    private readonly context: CanvasRenderingContext2D,
    /** Made before painting, since a canvas takes no bytes. */
    private readonly images: ReadonlyMap<Picture, ImageBitmap>,
  ) {}

  private path(runs: readonly Point[][], isClosed: boolean): Path2D {
    const path = new Path2D()
    for (const run of runs) {
      run.forEach(({ x, y }, i) => {
        path[i ? 'lineTo' : 'moveTo'](x, y)
      })
      if (isClosed) path.closePath()
    }
    return path
  }

  stroke(runs: readonly Point[][], { color, cover, width, dashes = [], phase = 0, cap, join = 'round' }: Stroke): void {
    const { context } = this
    context.strokeStyle = color
    context.globalAlpha = cover
    // Thinner than a pixel, a line would fade away.
    context.lineWidth = Math.max(width, 1 / context.getTransform().a)
    // Round ends would reach half a line width into the gaps, so dashes get flat ones unless a cap
    // is given.
    context.lineCap = cap ?? (dashes.length ? 'butt' : 'round')
    context.lineJoin = join
    // Set even when empty, or the dashes of an earlier stroke would carry over.
    context.setLineDash([...dashes])
    context.lineDashOffset = phase
    context.stroke(this.path(runs, false))
  }

  fill(rings: readonly Point[][], fill: Ink | Shading, joined = false): void {
    const { context } = this
    const path = this.path(rings, true)
    context.globalAlpha = fill.cover
    if (!('frame' in fill)) {
      context.fillStyle = fill.color
      // Rings that overlap and run the same way merge with nonzero; with evenodd a ring inside
      // another cuts a hole.
      context.fill(path, joined ? 'nonzero' : 'evenodd')
      return
    }
    const { a, b, c, d, tx, ty } = fill.frame
    const gradient =
      fill.kind === 'linear' ? context.createLinearGradient(0, 0, 1, 0) : context.createRadialGradient(0, 0, 0, 0, 0, 1)
    for (const { at, color } of fill.stops) gradient.addColorStop(at, color)
    // The rings are clipped in page coordinates before the frame applies. The gradient then lives
    // in the frame's own units, and the square reaches past 0 and 1, where the end stops go on.
    this.clip(rings, () => {
      context.transform(a, b, c, d, tx, ty)
      context.fillStyle = gradient
      context.fillRect(-10, -10, 20, 20)
    })
  }

  picture(picture: Picture, frame: MatrixRecord, cover: number): void {
    const image = this.images.get(picture)
    if (!image) return
    const { context } = this
    // The flip turns y into 1 - y, since a canvas draws the top row of an image at 0 and the frame
    // has it at 1.
    const { a, b, c, d, tx, ty } = new Matrix(1, 0, 0, -1, 0, 1).prepend(frame)
    context.save()
    context.globalAlpha = cover
    context.transform(a, b, c, d, tx, ty)
    context.drawImage(image, 0, 0, 1, 1)
    context.restore()
  }

  clip(rings: readonly Point[][], draw: () => void): void {
    const { context } = this
    context.save()
    context.clip(this.path(rings, true), 'evenodd')
    draw()
    context.restore()
  }
}

interface Paintable {
  pictures: ReadonlyMap<string, Picture>
}

export async function picturesOf({ pictures }: Paintable): Promise<Map<Picture, ImageBitmap>> {
  const images = new Map<Picture, ImageBitmap>()
  for (const picture of pictures.values())
    images.set(picture, await createImageBitmap(new Blob([picture.bytes as Uint8Array<ArrayBuffer>])))
  return images
}

/** A page as large as it fits into this many pixels. */
export async function paintOnCanvas(
  canvas: HTMLCanvasElement,
  page: Paintable & { paper: { width: number; height: number }; paint(s: Surface): void },
  room: { width: number; height: number },
): Promise<void> {
  const { width, height } = page.paper
  // The smaller ratio keeps both sides within the room: 210 by 297 in 420 by 891 gives 2, not 3.
  const scale = Math.min(room.width / width, room.height / height)
  // Setting the size also resets the context, so the scale below doesn't add to that of an earlier
  // painting.
  canvas.width = Math.round(width * scale)
  canvas.height = Math.round(height * scale)
  const images = await picturesOf(page)
  const context = canvas.getContext('2d')
  if (!context) return
  context.fillStyle = '#ffffff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.scale(scale, scale)
  page.paint(new CanvasSurface(context, images))
}
