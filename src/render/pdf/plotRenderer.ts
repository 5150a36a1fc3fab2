/*
 * Turns the drawing calls of entities into parts: closures that keep geometry in its own
 * coordinates and put nothing on a surface until they are painted. A Placement carries matrix,
 * visible box, cover and restyling inwards, and groups, clips and blocks hand a changed copy of it
 * to the parts inside them. Lines end in stroke and filled shapes in area, where what lies off the
 * page is dropped and colours are made fit for paper. All drawing has to be done before the noted
 * sources are loaded, and painting comes after that, when the pictures are there.
 */
import type { DbIcon } from '#database/core/objects/icon.ts'
import type {
  BlockTransform,
  DrawStyle,
  EndlessLine,
  EntityRenderer,
  GradientRecord,
  GroupTransform,
  HatchPatternOptions,
  ImageOptions,
  LetterRun,
  LineTypeRecord,
  MaskOptions,
  MeshOptions,
  RenderGeometry,
} from '#database/core/objects/renderer.ts'
import { bboxContain, boxesMeet, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, transform } from '#geometry/base/vec.ts'
import { addBands, bandAxis } from '../lines/bands.ts'
import type { GlyphSource } from '../canvas.ts'
import { bboxOfPoints } from '../clip.ts'
import { dashesOf, inPatterns, isClosed, patternPeriod } from '../lines/dashes.ts'
import { hatchLines, longestPixel } from '../lines/hatch.ts'
import { joinRuns } from '../lines/lines.ts'
import { lettersAlong } from '../letters/lineTypeTexts.ts'
import { Shape } from '../meshes/mesh.ts'
import { rayAcross } from '../lines/rays.ts'
import { maskOutline, matrixOf, pictureBorder } from '../renderer.ts'
import { paperDashes } from './dashes.ts'
import { areaColor, coverOf, HAIRLINE, HATCH_LINE, lineColor, PAPER, widthOf } from './ink.ts'
import { ringsInReach, runInReach } from './reach.ts'
import { shadingOf } from './shading.ts'
import type { Picture, Stroke, Surface } from './surface.ts'

/** With what only a plot style can say. */
export type PlottedStyle = DrawStyle &
  Pick<Stroke, 'cap' | 'join'> & {
    /** Millimetres of the line type are those of the paper, at any scale. */
    hasPaperDashes?: boolean
  }
export type Restyle = (style: DrawStyle) => PlottedStyle

/** Where and how something is put on paper. */
export interface Placement {
  surface: Surface
  /** From its own coordinates to the paper. */
  matrix: MatrixRecord
  /** What is left of the paper there. */
  seen: Bbox
  /** Without them every line is thin. */
  hasWeights: boolean
  /** How a plot style changes what is drawn. */
  restyle?: Restyle
  /** What is left of the ink inside something pale, from 0 to 1. */
  cover?: number
  glyphs?: GlyphSource
  pictures: ReadonlyMap<string, Picture>
}

/** Something drawn, which can be put on paper as often as it is used. */
export interface Part extends RenderGeometry {
  paint(at: Placement): void
}

/** Some things are pale as a whole. */
export function paintPart(part: Part, at: Placement): void {
  // The cover is multiplied into the placement, so it reaches everything inside the part, however
  // deep.
  part.paint(part.fade ? { ...at, cover: coverAt(at, part.fade) } : at)
}

export interface PictureSource {
  href?: string
  image?: unknown
}

/** Two hatch lines that are closer together than this, in millimetres, can't be told apart. */
const FINEST = 0.1
/** What an even tint covers that takes the place of such lines. */
const TINT = 0.5
/** Letters from this height on, in millimetres, are cut more finely. */
const LARGE_LETTER = 6
/** What a pixel of a dot is on paper, in millimetres; for line weights it is the same. */
const PIXEL = 0.1
/**
 * A line with more patterns than this is drawn solid.
 */
const CLOSED_DASHES = 1e5

/**
 * Opacity is a transparency in percent here. Covers multiply: inside something of cover 0.5, an
 * opacity of 60 leaves 0.5 * 0.4 = 0.2.
 */
const coverAt = ({ cover = 1 }: Placement, opacity?: number): number => cover * coverOf(opacity)
/**
 * The root of the change in area, so mirroring doesn't matter and uneven scales are averaged: 2 by
 * 8 counts as 4.
 */
const scaleOf = ({ a, b, c, d }: MatrixRecord) => Math.sqrt(Math.abs(a * d - b * c))
/**
 * For dashes in paper millimetres the line type is enlarged by what the matrix will shrink it: at
 * a scale of 0.1 it becomes 10, so a dash of 5 is 50 units long and 5 mm on paper.
 */
function restyled(style: DrawStyle, at: Placement): PlottedStyle {
  const plotted: PlottedStyle = at.restyle?.(style) ?? style
  return plotted.hasPaperDashes ? { ...plotted, lineTypeScale: 1 / scaleOf(at.matrix) } : plotted
}
/**
 * The new matrix applies first and the outer one after it; the visible box stays in paper
 * coordinates and needs no change.
 */
const inside = (at: Placement, matrix: MatrixRecord): Placement => ({
  ...at,
  matrix: Matrix.create(at.matrix).append(matrix),
})
/**
 * The visible box in the part's own coordinates. Under a rotation it is the box around the turned
 * one, so it may take in more than is seen.
 */
const ownView = ({ seen, matrix }: Placement): Bbox => transformBbox(seen, Matrix.create(matrix).inverse())

/**
 * Holes are given by the index at which each begins: ten points with holes at [4] give the points
 * 0 to 3 and 4 to 9.
 */
function ringsAt(points: readonly Point[], holes: readonly number[] = []): Point[][] {
  const starts = [0, ...holes, points.length]
  return starts.slice(1).map((end, i) => points.slice(starts[i], end))
}

/** Writes down what entities draw, to be put on paper at any scale. */
export class PlotRenderer implements EntityRenderer {
  readonly backgroundColor = PAPER
  /** What has to be fetched before anything is painted. */
  readonly sources = new Map<string, PictureSource>()
  private readonly extracts = new Map<string, Part[]>()
  /**
   * One buffer for all polylines; each copies its triangles out before the next one begins.
   */
  private readonly shape = new Shape()
  private count = 0

  private part(paint: (at: Placement) => void): Part {
    return { id: ++this.count, paint }
  }

  transformColor(color: string): string {
    return areaColor(color)
  }

  // ----- lines and points -----

  drawPoint(point: Point, color: string, size = 1, opacity?: number): Part {
    return this.part((at) => {
      // A run from a point to itself has no length, but its round ends make a dot of it. A size of
      // 5 is 0.5 mm wide, whatever the scale.
      const p = transform(point, at.matrix)
      this.stroke([[p, p]], restyled({ color, opacity }, at), at, size * PIXEL)
    })
  }

  drawPoints(points: Point[], style: DrawStyle): Part {
    return this.part((at) => this.line(points, restyled(style, at), at))
  }

  drawLines(runs: Point[][], style: DrawStyle): Part[] {
    // Runs are joined into longer chains so that dashes go on across them; a line type with shapes
    // keeps its runs as they came.
    const chains = style.lineType?.shapeItems.length ? runs : joinRuns(runs)
    return chains.map((chain) => this.drawPoints(chain, style))
  }

  private widthAt(style: DrawStyle, at: Placement, usual?: number): number {
    return at.hasWeights ? widthOf(style.lineWeight, usual) : HAIRLINE
  }

  private line(points: readonly Point[], style: DrawStyle, at: Placement, width = this.widthAt(style, at)): void {
    const { lineType, lineTypeScale = 1 } = style
    const run = points.map((p) => transform(p, at.matrix))
    const period = patternPeriod(lineType, lineTypeScale)
    // Working out dashes is spared for a run off the page; stroke then drops it, unless its width
    // still brings it into view.
    if (!period || !lineType || !boxesMeet(bboxOfPoints(run), at.seen)) {
      this.stroke([run], style, at, width)
      return
    }
    // Lengths are taken twice: in own coordinates, where the line type is measured, and on paper,
    // where the dashes are drawn.
    const way = [0]
    let long = 0
    points.forEach((p, i) => {
      if (i) way.push(way[i - 1] + distance(points[i - 1], p))
      if (i) long += distance(run[i - 1], run[i])
    })
    const total = way[way.length - 1]
    const patterns = inPatterns(way, isClosed(points, total), lineType, period)
    const count = patterns && patterns[patterns.length - 1] - patterns[0]
    // A count of 0 would divide by zero below, and far too many patterns would swell the page, so
    // both give a solid line.
    if (!patterns || !count || count > CLOSED_DASHES) {
      this.stroke([run], style, at, width)
      return
    }
    // The period on paper is an average over the whole run: 100 mm with 20 patterns make it 5 mm,
    // also where the matrix stretches x and y unevenly.
    this.dashed(run, style, at, { lineType, period: long / count, start: patterns[0], width })
    const letters = lettersAlong(points, patterns, lineType, lineTypeScale)
    // The style has been through the plot style already; with restyle still set, the letters would
    // be changed a second time.
    this.drawLetters(letters, style).paint({ ...at, restyle: undefined })
  }

  private dashed(
    run: Point[],
    style: DrawStyle,
    at: Placement,
    { lineType, period, start, width }: { lineType: LineTypeRecord; period: number; start: number; width: number },
  ): void {
    // A line type without both dashes and gaps yields no pattern here, and the line becomes solid.
    this.stroke([run], style, at, width, paperDashes(dashesOf(lineType), period, start, width))
  }

  /** Lines that are on the paper already. */
  private stroke(
    runs: Point[][],
    { color = '7', opacity, cap, join }: PlottedStyle,
    at: Placement,
    width: number,
    dashes?: { dashes: number[]; phase: number },
  ): void {
    // The box grows by the width on each side, so a thick line whose axis lies just off the page
    // still shows its edge.
    const near = runs.filter((run) => {
      const { minX, minY, maxX, maxY } = bboxOfPoints(run)
      const box = { minX: minX - width, minY: minY - width, maxX: maxX + width, maxY: maxY + width }
      return boxesMeet(box, at.seen)
    })
    const cover = coverAt(at, opacity)
    if (!near.length || !cover) return
    const style = { color: lineColor(color), cover, width, cap, join, ...dashes }
    // Runs that go too far are cut into pieces, each with the length along the run at which it
    // begins.
    const parts = near.flatMap(runInReach)
    // That length goes into the phase, so the pattern carries on as if nothing were cut: with a
    // phase of 3, a piece from 40 on starts at 43.
    if (dashes)
      for (const { points, from } of parts) at.surface.stroke([points], { ...style, phase: dashes.phase + from })
    else {
      // Solid pieces go out as one stroke, so that a pale line doesn't get darker where its pieces
      // cross.
      const whole = parts.map(({ points }) => points)
      at.surface.stroke(whole, style)
    }
  }

  drawPolyline(items: PolylineItem[], own: DrawStyle, closed = false, scale = 0): Part {
    return this.part((at) => {
      const style = restyled(own, at)
      const widest = Math.max(...items.map((item) => Math.max(item.startWidth, item.endWidth))) * scaleOf(at.matrix)
      // With a line type the bands are stroked and not filled, as only strokes can have dashes.
      if (patternPeriod(style.lineType, style.lineTypeScale)) {
        // Each item begins its dashes afresh, as wide as it is in its middle.
        bandAxis(items, scale, true).forEach((run, i) => {
          // An item that widens from 2 to 4 units is 0.3 mm wide at a scale of 0.1. This relies on
          // bandAxis giving one run for each item, in the same order.
          const width = ((items[i].startWidth + items[i].endWidth) / 2) * scaleOf(at.matrix)
          this.line(run, style, at, Math.max(width, this.widthAt(style, at)))
        })
        return
      }
      // A band without width has no area to fill, so its axis is stroked as well to keep it
      // visible.
      if (widest <= HAIRLINE) for (const run of bandAxis(items, scale)) this.line(run, style, at)
      const shape = this.shape.begin('area')
      addBands(shape, { items, closed, scale })
      const corner = (i: number) => {
        // Coordinates lie in pairs in one flat array: vertex 5 is at 10 and 11.
        const v = 2 * shape.indices[i]
        return { x: shape.xy[v], y: shape.xy[v + 1] }
      }
      const triangles: Point[][] = []
      for (let i = 0; i < shape.indexCount; i += 3) triangles.push([corner(i), corner(i + 1), corner(i + 2)])
      // All triangles are made to run the same way, so that they stay filled where they overlap at
      // bends.
      this.area(triangles.map(leftwards), style.color ?? '7', style.opacity, at, { joined: true, isLine: true })
    })
  }

  drawRay(...line: EndlessLine): Part {
    return this.endless(line, false)
  }

  drawXLine(...line: EndlessLine): Part {
    return this.endless(line, true)
  }

  private endless(line: EndlessLine, both: boolean): Part {
    const [base, dir, ownColor, , ownLineType, , ownOpacity, lineTypeScale] = line
    return this.part((at) => {
      const style = restyled({ color: ownColor, lineType: ownLineType, opacity: ownOpacity }, at)
      const { lineType } = style
      const scale = style.lineTypeScale ?? lineTypeScale
      // The stretch of the line that crosses the page, as two multiples of dir from the base;
      // there is none if it misses the page.
      const span = rayAcross({ base, dir, both }, ownView(at))
      if (!span) return
      const run = span.map((s) => transform({ x: base.x + dir.x * s, y: base.y + dir.y * s }, at.matrix))
      const width = this.widthAt(style, at)
      const period = patternPeriod(lineType, scale)
      if (!period || !lineType) {
        this.stroke([run], style, at, width)
        return
      }
      // The period is compared with multiples of dir, so dir is taken to be of length 1. A period
      // of 50 on a span of 200 that is 20 mm long gives 5 mm.
      const onPaper = (period * distance(run[0], run[1])) / (span[1] - span[0])
      // The pattern is counted from the base and not from the edge of the page, so it doesn't
      // shift with what is visible: a span from -75 on begins 1.5 patterns before the base.
      this.dashed(run, style, at, { lineType, period: onPaper, start: span[0] / period, width })
    })
  }

  // ----- areas, hatches, letters, pictures -----

  private area(
    rings: readonly Point[][],
    color: string | GradientRecord,
    opacity: number | undefined,
    at: Placement,
    { joined = false, isLine = false, bbox }: { joined?: boolean; isLine?: boolean; bbox?: Bbox } = {},
  ): void {
    // Fewer than three points enclose nothing and are left out.
    const placed = rings.filter((ring) => ring.length > 2).map((ring) => ring.map((p) => transform(p, at.matrix)))
    const cover = coverAt(at, opacity)
    if (!cover || !placed.length || !boxesMeet(bboxOfPoints(placed.flat()), at.seen)) return
    const isPlain = typeof color === 'string'
    // White turns black where the area stands for a line or a letter, but stays white in a true
    // area. A gradient is laid out by its box in own coordinates and brought to paper by the
    // matrix.
    const ink = isPlain
      ? { color: (isLine ? lineColor : areaColor)(color), cover }
      : shadingOf(color, bbox ?? bboxOfPoints(rings[0]), at.matrix, cover)
    at.surface.fill(ringsInReach(placed), ink, joined)
  }

  drawMeshPoints(points: Point[], color: string | GradientRecord, options: MeshOptions = {}): Part {
    const rings = ringsAt(points, options.holes)
    return this.part((at) => {
      const style = restyled({ color: typeof color === 'string' ? color : undefined, opacity: options.opacity }, at)
      // A plot style recolours plain areas only; fixed colours, backdrops and gradients keep
      // theirs.
      const isOwn = options.fixColor || options.isBackdrop || typeof color !== 'string'
      // What hides others does so whatever the pen.
      const opacity = options.fixColor ? options.opacity : style.opacity
      this.area(rings, isOwn ? color : (style.color ?? color), opacity, at, options)
    })
  }

  drawHatchPattern({ patterns, loops }: HatchPatternOptions, own: DrawStyle): Part {
    return this.part((at) => {
      const style = restyled(own, at)
      const box = bboxOfPoints(loops.flat())
      const view = ownView(at)
      if (!boxesMeet(box, view)) return
      const scale = scaleOf(at.matrix)
      // At a scale of 0.1, 0.1 mm is one unit. If even the longest pixel of the patterns is
      // shorter than that, the lines would run together, so an even tint takes their place.
      if (FINEST / scale > longestPixel(patterns)) {
        // Back to a transparency in percent: a style of 40 has a cover of 0.6, half of that is
        // 0.3, and so 70 is handed on.
        const opacity = 100 - 100 * TINT * coverOf(style.opacity)
        return this.area(loops, lineColor(style.color ?? '7'), opacity, at)
      }
      const width = this.widthAt(style, at, HATCH_LINE)
      const runs: Point[][] = []
      const put = (a: Point, b: Point) => runs.push([transform(a, at.matrix), transform(b, at.matrix)])
      // Lines are sought in the smaller stretch: the hatch's own box if all of it is visible, else
      // the visible part.
      const window = bboxContain(view, box) ? box : view
      for (const family of patterns)
        hatchLines(family, loops, window, (from, to, start, end) => {
          // Turns a distance along the hatch line into a point, by its share of the way from start
          // to end.
          const between = (way: number) => {
            const share = (way - start) / (end - start)
            return { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }
          }
          for (const [a, b] of dashesBetween(family.dashes, start, end)) put(between(a), between(b))
        })
      // All lines go out together, so the pen is set once for the whole hatch.
      this.stroke(runs, style, at, width)
    })
  }

  drawLetters(runs: LetterRun[], own: DrawStyle): Part {
    return this.part((at) => {
      const style = restyled(own, at)
      const rings: Point[][] = []
      const strokes: Point[][] = []
      for (const run of runs) {
        const { fontFamily, bold, italic, size, tracking = 1 } = run
        const matrix = Matrix.create(at.matrix).append(run.matrix)
        // Letters higher than 6 mm ask for finer outlines first and fall back to the usual ones if
        // there are none.
        const fineness = size * scaleOf(matrix) > LARGE_LETTER ? 1 : 0
        const font = { fontFamily, bold, italic }
        let x = 0
        // Goes by code points, so a character outside the basic plane isn't split in two.
        for (const character of run.text) {
          const glyph = at.glyphs?.getGlyph(character, font, fineness) ?? at.glyphs?.getGlyph(character, font)
          // A character without a glyph is passed over and takes up no room.
          if (!glyph) continue
          const start = x
          const put = (p: Point) => transform({ x: start + p.x * size, y: p.y * size }, matrix)
          // Bold letters are laid over themselves: only holes run the other way round.
          for (const { points, holes } of glyph.areas ?? [])
            ringsAt(points, holes).forEach((ring, i) => {
              // Outer rings run leftwards and holes the other way. In a hole the turns cancel to
              // 0, while two copies of a bold letter add up to 2 and stay filled.
              const turned = leftwards(ring)
              rings.push((i ? [...turned].reverse() : turned).map(put))
            })
          for (const stroke of glyph.strokes ?? []) strokes.push(stroke.map(put))
          // An advance of 0.6 at size 100 with a tracking of 1.2 moves the next letter on by 72.
          x += glyph.advance * size * tracking
        }
      }
      const { color = '7', opacity } = style
      // The rings are on paper already, so area gets a matrix that changes nothing.
      this.area(rings, color, opacity, { ...at, matrix: new Matrix() }, { joined: true, isLine: true })
      this.stroke(strokes, style, at, this.widthAt(style, at))
    })
  }

  drawImage(
    sourceId: string,
    options: ImageOptions,
    clip?: { x: number; y: number; width: number; height: number; angle?: number },
  ): Part {
    const { position, angle = 0, width, height, opacity } = options
    // Pictures of one source share a key and are fetched once. Without a source the running count
    // serves, which goes up with the part made below and so doesn't come twice.
    const key = sourceId || options.sourceHref || `${this.count}`
    this.sources.set(key, { href: options.sourceHref, image: options.sourceImg })
    // The unit square is first moved down by one, which makes the position its upper left corner,
    // about which it is also turned.
    const frame = new Matrix().translate(0, -1).scale(width, height).rotate(angle).translate(position)
    const picture = this.part((at) => {
      // A picture that couldn't be loaded isn't in the map, and nothing is painted.
      const found = at.pictures.get(key)
      const placed = Matrix.create(at.matrix).append(frame)
      const isSeen = boxesMeet(transformBbox({ minX: 0, minY: 0, maxX: 1, maxY: 1 }, placed), at.seen)
      if (found && isSeen) at.surface.picture(found, placed, coverAt(at, opacity))
    })
    return clip ? this.clipped([picture], [pictureBorder(clip)]) : picture
  }

  /** Marks belong to the screen. */
  drawIconGeometry(_icon: DbIcon): Part {
    // Still a part, so that groups can hold it like any other.
    return this.part(() => {})
  }

  // ----- groups -----

  private group(parts: readonly RenderGeometry[], matrix?: MatrixRecord): Part {
    return this.part((at) => {
      const inner = matrix ? inside(at, matrix) : at
      for (const part of parts as Part[]) paintPart(part, inner)
    })
  }

  private clipped(parts: readonly RenderGeometry[], rings: readonly Point[][]): Part {
    return this.part((at) => {
      const border = rings.map((ring) => ring.map((p) => transform(p, at.matrix)))
      const box = bboxOfPoints(border[0])
      if (!boxesMeet(box, at.seen)) return
      // Parts inside get the overlap of the clip's box and what was visible before, so those
      // outside the clip are dropped early.
      const seen = {
        minX: Math.max(box.minX, at.seen.minX),
        minY: Math.max(box.minY, at.seen.minY),
        maxX: Math.min(box.maxX, at.seen.maxX),
        maxY: Math.min(box.maxY, at.seen.maxY),
      }
      at.surface.clip(ringsInReach(border), () => {
        for (const part of parts as Part[]) paintPart(part, { ...at, seen })
      })
    })
  }

  drawSubGeometries(
    geometries: RenderGeometry[],
    transform?: GroupTransform | null,
    mask?: MaskOptions | null,
    holes?: Point[] | null,
  ): Part {
    const group = this.group(geometries, transform ? matrixOf(transform) : undefined)
    // The mask is laid around the finished group, so its corners are in the coordinates outside
    // the transform.
    return this.setGeometryMask(group, null, mask, holes)
  }

  setGeometryMask(
    geometry: RenderGeometry,
    transform?: GroupTransform | null,
    mask?: MaskOptions | null,
    holes?: Point[] | null,
  ): Part {
    const placed = transform ? this.group([geometry], matrixOf(transform)) : (geometry as Part)
    const outline = mask ? maskOutline(mask) : []
    // An outline of fewer than three corners encloses nothing; the geometry is then left uncut and
    // not hidden.
    if (outline.length < 3) return placed
    // The surface clips by even-odd, so a second ring inside the outline is cut out of it.
    return this.clipped([placed], holes && holes.length > 2 ? [outline, holes] : [outline])
  }

  transformGeometry(geometry: RenderGeometry, position: MatrixRecord): Part {
    return this.group([geometry], position)
  }

  useGeometry(geometry: RenderGeometry, position: MatrixRecord): Part {
    return this.group([geometry], position)
  }

  // ----- block definitions -----

  getExtract(id: string): Part[] {
    return this.extracts.get(id) ?? []
  }

  setExtract(id: string, geometries: RenderGeometry[]): void {
    this.extracts.set(id, geometries as Part[])
  }

  getMergedExtract(id: string): Part[] | undefined {
    // Unlike getExtract, this tells an unknown block from an empty one.
    return this.extracts.get(id)
  }

  setMergedGeosExtract(id: string, geometries: RenderGeometry[]): void {
    // Both kinds share one map, so the later of two settings for an id replaces the earlier.
    this.setExtract(id, geometries)
  }

  destroyExtract(id: string): void {
    this.extracts.delete(id)
  }

  clearAllExtract(): void {
    this.extracts.clear()
  }

  newBlockGeometry(
    extractId: string,
    { sx, sy, rotate, position }: BlockTransform,
    annotations: RenderGeometry[],
    boundary?: Point[],
  ): Part {
    const insertion = Matrix.fromScaleRotationTranslation(sx, sy, rotate, position.x, position.y)
    // The content is looked up when it is painted, so a block may be defined after it is inserted;
    // its extract has to be there still at that time.
    const content = this.part((at) => {
      for (const part of this.getExtract(extractId)) paintPart(part, inside(at, insertion))
    })
    // Annotations aren't moved by the insertion: they and the boundary are in the coordinates
    // around the block.
    const shown = [content, ...annotations]
    return boundary && boundary.length > 2 ? this.clipped(shown, [boundary]) : this.group(shown)
  }
}

/** The ring as it runs counter-clockwise. */
function leftwards(ring: Point[]): Point[] {
  // Twice the signed area; below zero the ring runs clockwise. A ring that is right already is
  // returned itself, not as a copy.
  let area = 0
  ring.forEach((p, i) => {
    const q = ring[(i + 1) % ring.length]
    // From the first point, since drawings may lie far from their origin.
    area += (p.x - ring[0].x) * (q.y - ring[0].y) - (q.x - ring[0].x) * (p.y - ring[0].y)
  })
  return area < 0 ? [...ring].reverse() : ring
}

/** The dashes of a pattern from one place along its line to another. A dot is a line without length. */
function dashesBetween(dashes: readonly number[], from: number, to: number): [number, number][] {
  const period = dashes.reduce((sum, dash) => sum + Math.abs(dash), 0)
  // Without a gap there is nothing to part, so the whole stretch is one line.
  if (!period || !dashes.some((dash) => dash < 0)) return [[from, to]]
  const found: [number, number][] = []
  // Starts at the last whole period before the stretch, also for negative places. For [2, -1] from
  // 4 to 8 it begins at 3 and finds 4 to 5 and 6 to 8.
  for (let start = Math.floor(from / period) * period; start < to; start += period) {
    let at = start
    for (const dash of dashes) {
      const end = at + Math.abs(dash)
      if (dash >= 0 && end >= from && at <= to) found.push([Math.max(at, from), Math.min(end, to)])
      at = end
    }
  }
  return found
}
