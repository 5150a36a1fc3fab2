import type { LineTypeRecord } from '#database/core/renderer.ts'
import type { MatrixRecord, Point } from '#geometry/types.ts'
import { transform } from '#geometry/vec.ts'
import { patternPeriod, wayAlong } from '../dashes.ts'
import { addThinRun, addWideRun } from '../lines.ts'
import { type GpuGeometry, LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipRuns, scaleOf } from './placing.ts'
import { type Look, type PieceTarget, type Placement, sameLook } from './target.ts'

export interface Stroke {
  width: number
  lineType?: LineTypeRecord
  lineTypeScale?: number
}

export const dashesOf = (lineType?: LineTypeRecord) => lineType?.shapeItems.map((item) => item.dashLength) ?? []

export class NormalLineGeometry extends LeafGeometry {
  readonly rank = Rank.line

  constructor(
    look: Look,
    readonly runs: readonly (readonly Point[])[],
    readonly stroke: Stroke,
  ) {
    super(look)
  }

  /** Whether another one can be drawn in the same piece. */
  goesWith(other: GpuGeometry): other is NormalLineGeometry {
    return (
      other instanceof NormalLineGeometry &&
      ![this.transform, this.mask, other.transform, other.mask].some(Boolean) &&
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
