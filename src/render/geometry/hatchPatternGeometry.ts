import type { PatternLine } from '#database/core/renderer.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { Bbox, Point } from '#geometry/types.ts'
import { bboxOfPoints, bboxThrough } from '../clip.ts'
import { patternPeriod } from '../dashes.ts'
import { areasOfLoops, buildLineType, countPatternLines, hatchLines, patternSpacing, triangulate } from '../hatch.ts'
import { addThinRun } from '../lines.ts'
import type { Shape } from '../mesh.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipped, clipRuns, getDisplaySimpleDisplayLen, movePoints, place, scaleOf } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/** Lines of a hatch closer on the screen than this, in pixels, run together. */
const READABLE_SPACING = 3
/** More lines than this in view can't be a picture of anything. */
const MAX_HATCH_LINES = 20_000

export class HatchPatternGeometry extends LeafGeometry {
  readonly rank = Rank.area

  constructor(
    look: Look,
    readonly patterns: readonly PatternLine[],
    readonly loops: readonly Point[][],
  ) {
    super(look)
  }

  override get pieces(): number {
    return 2
  }

  get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.patternMesh
  }

  /** Where a pixel covers more than this, an even tint takes the place of the lines. */
  get simpleDisplayLen(): number {
    return patternSpacing(this.patterns) / READABLE_SPACING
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
    target.addSimpleGeometry(clipped(veil, at, target), this, 1, {
      bbox: bboxOfPoints(this.loops.flat().map((p) => place(p, at))),
      displayLen: getDisplaySimpleDisplayLen(this.simpleDisplayLen, at),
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
      const period = patternPeriod(buildLineType(family))
      const pattern = period ? target.pattern(family.dashes, period * scale) : target.pattern([], 1)
      hatchLines(family, this.loops, seen, (from, to, wayFrom, wayTo) => {
        const run = {
          points: [place(from, at), place(to, at)],
          way: period ? [wayFrom / period, wayTo / period] : [0, 0],
        }
        for (const part of clipRuns([run], at.clips)) addThinRun(shape, part, pattern)
      })
    }
    return shape
  }
}
