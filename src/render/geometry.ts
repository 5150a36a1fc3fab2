import type {
  GradientRecord,
  ImageOptions,
  LetterRun,
  LineTypeRecord,
  PatternLine,
  RenderGeometry,
} from '#database/core/renderer.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { Bbox, MatrixRecord, Point, PolylineItem } from '#geometry/types.ts'
import { along, transform } from '#geometry/vec.ts'
import { addBands, bandAxis } from './bands.ts'
import {
  bboxOfPoints,
  bboxThrough,
  type Clip,
  clipRun,
  clipTriangles,
  isInside,
  type Run,
  transformClip,
} from './clip.ts'
import { patternPeriod, wayAlong } from './dashes.ts'
import { type Area, areasOfLoops, countPatternLines, hatchLines, patternSpacing, triangulate } from './hatch.ts'
import type { GlyphBook } from './letters.ts'
import { addThinRun, addWideRun, packOffset } from './lines.ts'
import { hasTexts } from './lineTypeTexts.ts'
import { ON_PIXEL, type Shape } from './mesh.ts'

/** How a piece looks. */
export interface Look {
  /** As stored; fitted to the background when it is placed. */
  color: string
  /** Transparency in percent. */
  opacity?: number
  /** Neither highlighted nor faded. */
  fixed?: boolean
}

/** Where a geometry is used: block content is shared by all insertions. */
export interface Placement {
  matrix?: MatrixRecord
  clips: readonly Clip[]
}

/** What needs building only where it can be told apart: letters, the lines of a hatch. A stand-in shows elsewhere. */
export interface Detail {
  bbox: Bbox
  /** From this many pixels a drawing unit on it is shown. */
  scale: number
  /** The shape answered for each of its pieces; nothing when the piece isn't needed. */
  build(part: number, window: Bbox, shape: Shape): Shape | undefined
}

/** Takes in the pieces of a geometry, in the order in which they are given. */
export interface PieceTarget {
  readonly shape: Shape
  /** For results of cutting. */
  readonly spare: Shape
  readonly glyphs: GlyphBook | undefined
  /** The word by which vertices name a dash pattern; without lengths it is solid. */
  pattern(lengths: readonly number[], period: number): number
  /** The number of a list of gradient colours. */
  ramp(colors: readonly string[]): number
  /** `width` in pixels. */
  add(shape: Shape, look: Look, width?: number): void
  addPicture(shape: Shape, look: Look, picture: PictureSource): void
  /** A line without end: cut to the view at every zoom. */
  addRay(ray: Ray, look: Look, width: number): void
  /** The shape is the stand-in; `parts` more pieces are built when they can be seen. */
  addDetailed(standIn: Shape, look: Look, parts: number, detail: Detail): void
}

export type PictureSource = Pick<ImageOptions, 'sourceHref' | 'sourceImg'> & { sourceId: string }

export interface Ray {
  base: Point
  dir: Point
  /** Runs both ways. */
  both: boolean
  dashes: readonly number[]
  period: number
  clips: readonly Clip[]
  /** One with texts, and how much it is scaled. */
  lettered?: { lineType: LineTypeRecord; scale: number }
}

/** Within one entity areas lie below lines, and lines below texts. */
export const Rank = { area: 0, line: 1, text: 2 } as const
type Rank = (typeof Rank)[keyof typeof Rank]

export abstract class GpuGeometry implements RenderGeometry {
  /** An entity of a block definition: its parts stay together in the draw order. */
  isEntity = false

  constructor(readonly id: number) {}
}

export class GroupGeometry extends GpuGeometry {
  constructor(
    id: number,
    private readonly parts: readonly GpuGeometry[],
    readonly matrix?: MatrixRecord,
    /** In the coordinates of the group's parent. */
    readonly clip?: Clip,
  ) {
    super(id)
  }

  get children(): readonly GpuGeometry[] {
    return this.parts
  }
}

export abstract class LeafGeometry extends GpuGeometry {
  abstract readonly rank: Rank
  /** How many pieces `build` hands over. */
  readonly pieces: number = 1
  /** Above everything else in its container. */
  onTop = false

  constructor(
    id: number,
    readonly look: Look,
  ) {
    super(id)
  }

  abstract build(target: PieceTarget, at: Placement): void
}

const scaleOf = (at: Placement) => (at.matrix ? Matrix.calcScaleValue(at.matrix) : 1)
const place = (p: Point, at: Placement) => (at.matrix ? transform(p, at.matrix) : p)

function clipped(shape: Shape, at: Placement, target: PieceTarget): Shape {
  let result = shape
  let spare = target.spare
  for (const clip of at.clips) {
    const cut = clipTriangles(result, clip, spare)
    if (cut !== result) spare = result
    result = cut
  }
  return result
}

const clipRuns = (runs: readonly Run[], clips: readonly Clip[]) =>
  clips.reduce((list, clip) => list.flatMap((run) => clipRun(run, clip)), runs)

export interface Stroke {
  width: number
  lineType?: LineTypeRecord
  lineTypeScale?: number
}

const dashesOf = (lineType?: LineTypeRecord) => lineType?.shapeItems.map((item) => item.dashLength) ?? []

export class NormalLineGeometry extends LeafGeometry {
  readonly rank = Rank.line

  constructor(
    id: number,
    look: Look,
    readonly runs: readonly (readonly Point[])[],
    readonly stroke: Stroke,
  ) {
    super(id, look)
  }

  /** Whether another one can be drawn in the same piece. */
  goesWith(other: GpuGeometry): other is NormalLineGeometry {
    return (
      other instanceof NormalLineGeometry &&
      sameLook(this.look, other.look) &&
      this.stroke.width === other.stroke.width &&
      this.stroke.lineType === other.stroke.lineType &&
      this.stroke.lineTypeScale === other.stroke.lineTypeScale
    )
  }

  build(target: PieceTarget, at: Placement): void {
    const { lineType, lineTypeScale, width } = this.stroke
    const period = patternPeriod(lineType, lineTypeScale)
    const wide = width > 1
    const shape = target.shape.begin(period ? (wide ? 'wideDash' : 'dash') : wide ? 'wide' : 'line')
    const pattern = period ? target.pattern(dashesOf(lineType), period * scaleOf(at)) : 0
    const solid = period ? target.pattern([], 1) : 0
    const add = wide ? addWideRun : addThinRun
    for (const points of this.runs) {
      if (points.length < 2 || !points.every((p) => Number.isFinite(p.x + p.y))) continue
      const way = period ? wayAlong(points, lineType as LineTypeRecord, period) : undefined
      const word = way ? pattern : solid
      const run = {
        points: at.matrix ? points.map((p) => transform(p, at.matrix as MatrixRecord)) : points,
        way: way ?? (period ? points.map(() => 0) : undefined),
      }
      if (at.clips.length) for (const part of clipRuns([run], at.clips)) add(shape, part, word)
      else add(shape, run, word)
    }
    target.add(shape, this.look, width)
  }
}

export const sameLook = (a: Look, b: Look): boolean =>
  a.color === b.color && (a.opacity ?? 0) === (b.opacity ?? 0) && a.fixed === b.fixed

/** The band of a polyline with widths. Far out it is thinner than a pixel; its axis shows then. */
export class PolylineGeometry extends LeafGeometry {
  readonly rank = Rank.line
  override readonly pieces = 2
  private readonly axis: NormalLineGeometry

  constructor(
    id: number,
    look: Look,
    readonly items: readonly PolylineItem[],
    readonly closed: boolean,
    readonly stroke: Stroke,
    /** Its arcs look round up to this many pixels a drawing unit. */
    readonly scale: number,
  ) {
    super(id, look)
    const isDashed = patternPeriod(stroke.lineType, stroke.lineTypeScale) > 0
    this.axis = new NormalLineGeometry(id, look, bandAxis(items, scale, isDashed), { ...stroke, width: 1 })
  }

  build(target: PieceTarget, at: Placement): void {
    const { lineType, lineTypeScale } = this.stroke
    const period = patternPeriod(lineType, lineTypeScale)
    const shape = target.shape.begin(period ? 'wideDash' : 'area')
    const dashes =
      lineType && period
        ? {
            lineType,
            period,
            pattern: target.pattern(dashesOf(lineType), period * scaleOf(at)),
            solid: target.pattern([], 1),
          }
        : undefined
    addBands(shape, this, dashes)
    movePoints(shape, at.matrix)
    target.add(clipped(shape, at, target), this.look)
    this.axis.build(target, at)
  }
}

function movePoints({ xy, vertexCount }: Shape, m: MatrixRecord | undefined): void {
  if (!m) return
  for (let i = 0; i < 2 * vertexCount; i += 2) {
    const x = xy[i]
    const y = xy[i + 1]
    xy[i] = m.a * x + m.c * y + m.tx
    xy[i + 1] = m.b * x + m.d * y + m.ty
  }
}

const gradientKinds = [
  'LINEAR',
  'CYLINDER',
  'INVCYLINDER',
  'SPHERICAL',
  'INVSPHERICAL',
  'HEMISPHERICAL',
  'INVHEMISPHERICAL',
  'CURVED',
  'INVCURVED',
]

export interface Gradient {
  record: GradientRecord
  bbox: Bbox
}

export class MeshGeometry extends LeafGeometry {
  readonly rank = Rank.area
  private triangles?: number[]

  constructor(
    id: number,
    look: Look,
    readonly area: Area,
    readonly gradient?: Gradient,
  ) {
    super(id, look)
  }

  build(target: PieceTarget, at: Placement): void {
    const { points } = this.area
    const shape = target.shape.begin(this.gradient ? 'gradient' : 'area')
    if (points.length > 2 && points.every((p) => Number.isFinite(p.x + p.y))) {
      this.triangles ??= triangulate(this.area)
      const { gradient } = this
      const kind = gradient ? Math.max(0, gradientKinds.indexOf(gradient.record.type.toUpperCase())) : 0
      const colors = gradient ? (kind << 24) | target.ramp(gradient.record.colors) : 0
      for (const point of points) {
        const p = place(point, at)
        const v = shape.vertex(p.x, p.y)
        if (!gradient) continue
        // Place in the box of the gradient, from -1 to 1.
        const { minX, minY, maxX, maxY } = gradient.bbox
        shape.extraFloats[3 * v] = (2 * (point.x - minX)) / (maxX - minX || 1) - 1
        shape.extraFloats[3 * v + 1] = (2 * (point.y - minY)) / (maxY - minY || 1) - 1
        shape.extra[3 * v + 2] = colors
      }
      for (let i = 0; i < this.triangles.length; i += 3)
        shape.triangle(this.triangles[i], this.triangles[i + 1], this.triangles[i + 2])
    }
    target.add(clipped(shape, at, target), this.look)
  }
}

/** A square of constant size on the screen. */
export class PointGeometry extends LeafGeometry {
  readonly rank = Rank.line

  constructor(
    id: number,
    look: Look,
    readonly point: Point,
    readonly size: number,
  ) {
    super(id, look)
  }

  build(target: PieceTarget, at: Placement): void {
    const shape = target.shape.begin('wide')
    const p = place(this.point, at)
    if (this.size > 0 && at.clips.every((clip) => isInside(p, clip.rings))) {
      for (const [x, y] of [
        [-1, -1],
        [1, -1],
        [-1, 1],
        [1, 1],
      ])
        shape.extra[shape.vertex(p.x, p.y, ON_PIXEL)] = packOffset(x, y)
      shape.triangle(0, 1, 2)
      shape.triangle(2, 1, 3)
    }
    target.add(shape, this.look, this.size)
  }
}

export class LineGeometry extends LeafGeometry {
  readonly rank = Rank.line
  /** The line; areas and strokes of its letters. */
  override readonly pieces: number

  constructor(
    id: number,
    look: Look,
    readonly base: Point,
    readonly dir: Point,
    readonly both: boolean,
    readonly stroke: Stroke,
  ) {
    super(id, look)
    this.pieces = hasTexts(stroke.lineType) ? 3 : 1
  }

  build(target: PieceTarget, at: Placement): void {
    const { lineType, lineTypeScale, width } = this.stroke
    const base = place(this.base, at)
    const end = place(along(this.base, this.dir, 1), at)
    const length = Math.hypot(end.x - base.x, end.y - base.y)
    const dir = { x: (end.x - base.x) / length, y: (end.y - base.y) / length }
    const scale = scaleOf(at)
    const period = patternPeriod(lineType, lineTypeScale) * scale
    const lettered = lineType && this.pieces > 1 ? { lineType, scale: Math.abs(lineTypeScale || 1) * scale } : undefined
    const ray = { base, dir, both: this.both, dashes: dashesOf(lineType), period, clips: at.clips, lettered }
    target.addRay(ray, this.look, width)
  }
}

/** Lines of a hatch closer on the screen than this, in pixels, run together. */
const READABLE_SPACING = 3
/** Letters lower than this many pixels are drawn as bars. */
const READABLE_HEIGHT = 4
/** More lines than this in view can't be a picture of anything. */
const MAX_HATCH_LINES = 20_000

export class HatchPatternGeometry extends LeafGeometry {
  readonly rank = Rank.area
  override readonly pieces = 2

  constructor(
    id: number,
    look: Look,
    readonly patterns: readonly PatternLine[],
    readonly loops: readonly Point[][],
  ) {
    super(id, look)
  }

  build(target: PieceTarget, at: Placement): void {
    const veil = target.shape.begin('veil')
    for (const area of areasOfLoops(this.loops)) {
      const base = veil.vertexCount
      for (const p of area.points) veil.vertex(p.x, p.y)
      const triangles = triangulate(area)
      for (let i = 0; i < triangles.length; i += 3)
        veil.triangle(base + triangles[i], base + triangles[i + 1], base + triangles[i + 2])
    }
    movePoints(veil, at.matrix)
    const scale = scaleOf(at)
    target.addDetailed(clipped(veil, at, target), this.look, 1, {
      bbox: bboxOfPoints(this.loops.flat().map((p) => place(p, at))),
      scale: READABLE_SPACING / (patternSpacing(this.patterns) * scale),
      build: (_, window, shape) => this.lines(target, at, scale, window, shape),
    })
  }

  private lines(target: PieceTarget, at: Placement, scale: number, window: Bbox, shape: Shape): Shape | undefined {
    const box = at.matrix ? bboxThrough(window, Matrix.create(at.matrix).inverse()) : window
    const own = bboxOfPoints(this.loops.flat())
    const seen = {
      minX: Math.max(box.minX, own.minX),
      minY: Math.max(box.minY, own.minY),
      maxX: Math.min(box.maxX, own.maxX),
      maxY: Math.min(box.maxY, own.maxY),
    }
    if (countPatternLines(this.patterns, seen) > MAX_HATCH_LINES) return undefined
    shape.begin('dash')
    for (const family of this.patterns) {
      const period = family.dashes.reduce((sum, d) => sum + Math.abs(d), 0)
      const isDashed = period > 0 && family.dashes.some((d) => d < 0)
      const pattern = isDashed ? target.pattern(family.dashes, period * scale) : target.pattern([], 1)
      hatchLines(family, this.loops, seen, (from, to, wayFrom, wayTo) => {
        const run = {
          points: [place(from, at), place(to, at)],
          way: isDashed ? [wayFrom / period, wayTo / period] : [0, 0],
        }
        for (const part of clipRuns([run], at.clips)) addThinRun(shape, part, pattern)
      })
    }
    return shape
  }
}

export class TextGeometry extends LeafGeometry {
  readonly rank = Rank.text
  override readonly pieces = 3

  constructor(
    id: number,
    look: Look,
    readonly runs: readonly LetterRun[],
  ) {
    super(id, look)
  }

  build(target: PieceTarget, at: Placement): void {
    const { glyphs } = target
    const bars = target.shape.begin('veil')
    for (const run of this.runs) glyphs?.addBars(bars, run)
    movePoints(bars, at.matrix)
    const height = this.runs.reduce((most, run) => Math.max(most, run.size * Matrix.calcScaleValue(run.matrix)), 0)
    target.addDetailed(clipped(bars, at, target), this.look, 2, {
      bbox: bars.bbox(),
      scale: READABLE_HEIGHT / (height * scaleOf(at)),
      build: (part, _, shape) => (part === 0 ? this.areas(target, at, shape) : this.strokes(target, at, shape)),
    })
  }

  areas(target: PieceTarget, at: Placement, shape: Shape): Shape {
    shape.begin('area')
    for (const run of this.runs) target.glyphs?.addAreas(shape, run)
    movePoints(shape, at.matrix)
    return clipped(shape, at, target)
  }

  strokes(target: PieceTarget, at: Placement, shape: Shape): Shape {
    shape.begin('line')
    const strokes = this.runs.flatMap((run) => target.glyphs?.strokes(run) ?? [])
    const runs = strokes.map((points) => ({ points: points.map((p) => place(p, at)) }))
    for (const run of clipRuns(runs, at.clips)) addThinRun(shape, run)
    return shape
  }
}

export class ImageGeometry extends LeafGeometry {
  readonly rank = Rank.area

  constructor(
    id: number,
    look: Look,
    /** From the unit square, y up, to the drawing. */
    readonly frame: MatrixRecord,
    readonly source: PictureSource,
    readonly ownClip?: Clip,
  ) {
    super(id, look)
  }

  build(target: PieceTarget, at: Placement): void {
    const shape = target.shape.begin('picture')
    for (const [x, y] of [
      [0, 0],
      [1, 0],
      [0, 1],
      [1, 1],
    ]) {
      const p = transform({ x, y }, this.frame)
      const v = shape.vertex(p.x, p.y)
      shape.extraFloats[2 * v] = x
      shape.extraFloats[2 * v + 1] = 1 - y
    }
    shape.triangle(0, 1, 2)
    shape.triangle(2, 1, 3)
    movePoints(shape, at.matrix)
    const own = this.ownClip && (at.matrix ? transformClip(this.ownClip, at.matrix) : this.ownClip)
    const clips = own ? [own, ...at.clips] : at.clips
    target.addPicture(clipped(shape, { clips }, target), this.look, this.source)
  }
}

/** A mark of constant size: triangles in pixels about its place, y up. */
export class IconGeometry extends LeafGeometry {
  readonly rank = Rank.line

  constructor(
    id: number,
    look: Look,
    readonly position: Point,
    readonly triangles: readonly Point[],
  ) {
    super(id, look)
  }

  build(target: PieceTarget, at: Placement): void {
    const shape = target.shape.begin('wide')
    const { x, y } = place(this.position, at)
    const half = ICON_REACH / 2
    for (const p of this.triangles) shape.extra[shape.vertex(x, y, ON_PIXEL)] = packOffset(p.x / half, p.y / half)
    for (let i = 0; i < this.triangles.length; i += 3) shape.triangle(i, i + 1, i + 2)
    target.add(shape, this.look, ICON_REACH)
  }
}
/** The "line width" of icons; their corners lie within two of it. */
const ICON_REACH = 32
