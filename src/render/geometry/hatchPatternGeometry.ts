/*
 * Draws a hatch as two pieces: an even tint over its area, and the pattern lines as a detail built
 * on demand for a window. Building hands over the triangulated tint at once, together with a
 * callback that later works out which lines cross the window, cuts them to the loops and clips,
 * and adds them to a shape. The callback reads the patterns and loops when it runs, so both must
 * still be there by then.
 */
import type { PatternLine } from '#database/core/objects/renderer.ts'
import { getHatchPatternLineVector } from '#database/entities/hatch/patternLines.ts'
import { transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { bboxOfPoints, type Clip, type Run } from '../clip.ts'
import { offsetValueWhenPosTooLarge, patternPeriod } from '../lines/dashes.ts'
import { areasOfLoops, buildLineType, countPatternLines, hatchLines, longestPixel } from '../lines/hatch.ts'
import { addThinRun } from '../lines/lines.ts'
import type { MeshKind, Shape } from '../meshes/mesh.ts'
import { triangulate } from '../meshes/triangulate.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipped, clipRuns, getDisplaySimpleDisplayLen, place, scaleOf, transformBuffer } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/** More lines than this in view can't be a picture of anything. */
const MAX_HATCH_LINES = 20_000

export class HatchPatternGeometry extends LeafGeometry {
  readonly rank = Rank.area
  patterns!: readonly PatternLine[]
  /** Where a pixel covers more than this, an even tint takes the place of the lines. */
  simpleDisplayLen = 0

  constructor(
    look: Look,
    patterns: readonly PatternLine[],
    readonly loops: readonly Point[][],
  ) {
    super(look)
    this.setPatterns(patterns)
  }

  /**
   * The tint and the lines.
   */
  override get pieces(): number {
    return 2
  }

  get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.patternMesh
  }

  setPatterns(patterns: readonly PatternLine[]): void {
    this.patterns = patterns
    // Reads the patterns just stored, so it has to come after them.
    this.setSimpleDisplayLen()
  }

  setSimpleDisplayLen(): void {
    this.simpleDisplayLen = longestPixel(this.patterns)
  }

  /** Along the lines of a family, and from one to the next. */
  static readonly getPatternVector = getHatchPatternLineVector

  build(target: PieceTarget, at: Placement): void {
    const veil = target.shape.begin('veil')
    for (const area of areasOfLoops(this.loops)) {
      // Triangles count their corners from 0 within each area, while all areas share one list of
      // vertices.
      const base = veil.vertexCount
      for (const p of area.points) veil.vertex(p.x, p.y)
      const triangles = triangulate(area)
      for (let i = 0; i < triangles.length; i += 3)
        veil.triangle(base + triangles[i], base + triangles[i + 1], base + triangles[i + 2])
    }
    // Moves all vertices at once, so it must follow the last area and precede the clipping, which
    // works on placed coordinates.
    transformBuffer(veil, at.matrix)
    target.addSimpleGeometry(clipped(veil, at, target), this, 1, {
      bbox: bboxOfPoints(this.loops.flat().map((p) => place(p, at))),
      displayLen: getDisplaySimpleDisplayLen(this.simpleDisplayLen, at),
      build: (_, window, shape) => this.initGeometry(target, at, window, shape),
    })
  }

  /** The lines that cross the window. */
  private initGeometry(target: PieceTarget, at: Placement, window: Bbox, shape: Shape): Shape | undefined {
    // The window is in placed coordinates and the patterns are in the hatch's own, so it is taken
    // back through the inverse. For a turned hatch the resulting box may be larger than the
    // window.
    const box = at.matrix ? transformBbox(window, Matrix.create(at.matrix).inverse()) : window
    const own = bboxOfPoints(this.loops.flat())
    const seen = {
      minX: Math.max(box.minX, own.minX),
      minY: Math.max(box.minY, own.minY),
      maxX: Math.min(box.maxX, own.maxX),
      maxY: Math.min(box.maxY, own.maxY),
    }
    // Counted before any line is made, so a dense pattern costs nothing but the count and yields
    // no shape.
    if (countPatternLines(this.patterns, seen) > MAX_HATCH_LINES) return undefined
    shape.begin(this.getPatternUColorShader())
    for (const family of this.patterns) this.initHatchPattern(family, seen, target, at, shape)
    return shape
  }

  /** Colours stand with the pieces, so that hatches of all colours are drawn by the same. */
  getPatternUColorShader(): MeshKind {
    // One family with dashes makes the whole shape a dash one, as all families go into the same
    // shape.
    return this.patterns.some((family) => patternPeriod(buildLineType(family))) ? 'dash' : 'line'
  }

  private initHatchPattern(family: PatternLine, seen: Bbox, target: PieceTarget, at: Placement, shape: Shape): void {
    const period = patternPeriod(buildLineType(family))
    // Ends are placed before they are added, so the period needs the scale too.
    const pattern = period ? target.pattern(family.dashes, period * scaleOf(at)) : target.pattern([], 1)
    hatchLines(family, this.loops, seen, (from, to, wayFrom, wayTo) => {
      // The way counts patterns, not units: with a period of 3, lengths 0 to 9 become 0 to 3 at
      // any scale. A gapless family in a dash shape gets zeros.
      const way = shape.kind === 'dash' ? [wayFrom, wayTo].map((length) => period && length / period) : undefined
      // Changes the list in place; far from the origin it takes off whole patterns, which leaves
      // the dashes where they were.
      if (way) offsetValueWhenPosTooLarge(way)
      this.setGeoAttribute(shape, { points: [place(from, at), place(to, at)], way }, at.clips, pattern)
    })
  }

  private setGeoAttribute(shape: Shape, run: Run, clips: readonly Clip[], pattern: number): void {
    for (const part of clipRuns([run], clips)) addThinRun(shape, part, pattern)
  }
}
