/*
 * Writes strokes, fills, pictures and clips into one page of a pdfkit document, in coordinates
 * that the caller has already scaled to millimetres. It remembers in a pen what the page was last
 * told and says only what has changed. That memory has to match the graphics state of the
 * document, so whatever saves and restores the one must leave the other as it was before.
 */
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { type Ink, type Picture, round, type Shading, type Stroke, type Surface } from './surface.ts'

type Document = PDFKit.PDFDocument
type Placeable = { setTransform(...matrix: number[]): void }

/** What was last said to the page; saying it again would double its size. */
interface Pen {
  /**
   * Colour and cover as one key, since both are set by the same call.
   */
  stroke?: string
  fill?: string
  width?: number
  dashes?: string
  cap?: string
  join?: string
}

/** One page of a document, in millimetres. */
export class PdfSurface implements Surface {
  /**
   * Empty for each page, so the first stroke and the first fill say all they need.
   */
  private pen: Pen = {}

  /**
   * The map of images belongs to the whole document, so a picture that is on several pages is
   * opened once.
   */
  constructor(
    private readonly doc: Document,
    private readonly images: Map<Picture, unknown>,
  ) {}

  private ring(points: readonly Point[]): void {
    points.forEach(({ x, y }, i) => {
      this.doc[i ? 'lineTo' : 'moveTo'](round(x), round(y))
    })
  }

  stroke(runs: readonly Point[][], { color, cover, width, dashes, phase = 0, join = 'round', ...more }: Stroke): void {
    const { doc, pen } = this
    const ink = `${color} ${cover}`
    if (pen.stroke !== ink) doc.strokeColor(color, cover)
    if (pen.width !== width) doc.lineWidth(round(width))
    const pattern = dashes ? `${dashes.map(round)} ${round(phase)}` : ''
    if ((pen.dashes ?? '') !== pattern) {
      // Rounding may turn a short length into 0, which isn't allowed as a dash; it stays at 0.001
      // or more.
      if (dashes) doc.dash(dashes.map((length) => Math.max(round(length), 0.001)) as never, { phase: round(phase) })
      else doc.undash()
    }
    // Round ends would reach into the gaps and narrow them, so dashes end flat unless the style
    // says otherwise.
    const cap = more.cap ?? (dashes ? 'butt' : 'round')
    if (pen.cap !== cap) doc.lineCap(cap)
    if (pen.join !== join) doc.lineJoin(join)
    Object.assign(pen, { stroke: ink, width, dashes: pattern, cap, join })
    for (const run of runs) {
      const [first] = run
      const last = run[run.length - 1]
      // Three corners and the first one repeated are the least that closes. The repeat is dropped
      // and the path closed, which gives that corner a join in place of two line ends.
      const isClosed = run.length > 3 && first.x === last.x && first.y === last.y
      this.ring(isClosed ? run.slice(0, -1) : run)
      if (isClosed) doc.closePath()
    }
    doc.stroke()
  }

  fill(rings: readonly Point[][], fill: Ink | Shading, joined = false): void {
    const { doc, pen } = this
    if ('frame' in fill) {
      // Colour and opacity of the gradient vanish with the restore, so the pen's fill still holds
      // afterwards.
      doc.save()
      this.path(rings)
      doc.fillOpacity(fill.cover)
      doc.fill(this.shading(fill) as never, 'even-odd')
      doc.restore()
      return
    }
    const ink = `${fill.color} ${fill.cover}`
    if (pen.fill !== ink) doc.fillColor(fill.color, fill.cover)
    pen.fill = ink
    this.path(rings)
    // Joined rings may overlap and stay filled if they run the same way; by even-odd the overlap
    // would become a hole.
    doc.fill(joined ? 'non-zero' : 'even-odd')
  }

  private path(rings: readonly Point[][]): void {
    for (const ring of rings) {
      this.ring(ring)
      this.doc.closePath()
    }
  }

  private shading({ kind, stops, frame: { a, b, c, d, tx, ty } }: Shading) {
    // Both kinds are laid out at unit size, and the frame then stretches, turns and moves them
    // into place.
    const gradient = kind === 'linear' ? this.doc.linearGradient(0, 0, 1, 0) : this.doc.radialGradient(0, 0, 0, 0, 0, 1)
    for (const { at, color } of stops)
      gradient.stop(at, color)
      // Its types don't know this one.
    ;(gradient as unknown as Placeable).setTransform(a, b, c, d, tx, ty)
    return gradient
  }

  picture(picture: Picture, frame: MatrixRecord, cover: number): void {
    const { doc } = this
    // The document wants the first row at the top of a square that is one high.
    const { a, b, c, d, tx, ty } = new Matrix(1, 0, 0, -1, 0, 1).prepend(frame)
    doc.save()
    doc.transform(a, b, c, d, tx, ty)
    doc.fillOpacity(cover)
    const image = this.images.get(picture) ?? (doc as any).openImage(picture.bytes)
    this.images.set(picture, image)
    doc.image(image, 0, 0, { width: 1, height: 1, ignoreOrientation: true } as never)
    doc.restore()
  }

  clip(rings: readonly Point[][], draw: () => void): void {
    const { doc } = this
    // Restoring the document undoes all that draw has set, so the pen has to go back to this copy;
    // otherwise a later stroke would leave out a colour or width that is no longer in force.
    const before = { ...this.pen }
    doc.save()
    this.path(rings)
    doc.clip('even-odd')
    draw()
    doc.restore()
    this.pen = before
  }
}
