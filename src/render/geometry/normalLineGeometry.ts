import type { LineTypeRecord } from '#database/core/renderer.ts'
import type { MatrixRecord, Point } from '#geometry/types.ts'
import { transform } from '#geometry/vec.ts'
import { patternPeriod, wayAlong } from '../dashes.ts'
import { addThinRun, addWideRun, checkPointCorrect, getMeshLineIndices } from '../lines.ts'
import { lineTypeLetters } from '../lineTypeTexts.ts'
import { countRenderPointAndIndexDetail } from '../splitPoints.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import type { GpuGeometry } from './gpuGeometry.ts'
import { clipRuns, scaleOf } from './placing.ts'
import { StrokeGeometry } from './strokeGeometry.ts'
import { type LineLook, type PieceTarget, type Placement, sameLook } from './target.ts'
import { initLineTypeTextGeometry } from './textGeometry.ts'

export const dashesOf = (lineType?: LineTypeRecord) => lineType?.shapeItems.map((item) => item.dashLength) ?? []

/** Connected runs of segments. */
export class NormalLineGeometry extends StrokeGeometry {
  constructor(
    look: LineLook,
    public runs: readonly (readonly Point[])[],
  ) {
    super(look)
  }

  get geometryType(): GEOMETRY_TYPE {
    const isWide = this.lineWeight > 1
    if (patternPeriod(this.lineType, this.lineTypeScale))
      return isWide ? GEOMETRY_TYPE.meshDashLine : GEOMETRY_TYPE.testDash
    return isWide ? GEOMETRY_TYPE.meshLine : GEOMETRY_TYPE.line
  }

  setPosition(points: readonly Point[]): void {
    this.runs = [points]
  }

  static readonly getMeshLineIndices = getMeshLineIndices

  /** With the texts that its line type writes. */
  initGeometry(): GpuGeometry {
    const { runs, lineType, lineTypeScale } = this
    const letters = lineType?.shapeItems.length ? lineTypeLetters(runs, lineType, lineTypeScale) : []
    return this.returnInitGeometryRes(initLineTypeTextGeometry(letters, this.color, this.opacity))
  }

  /** Whether another one can be drawn in the same piece. */
  goesWith(other: GpuGeometry): other is NormalLineGeometry {
    return (
      other instanceof NormalLineGeometry &&
      !this.needNewContainer &&
      !other.needNewContainer &&
      sameLook(this, other) &&
      this.lineWeight === other.lineWeight &&
      this.lineType === other.lineType &&
      this.lineTypeScale === other.lineTypeScale
    )
  }

  /** One in place of several that go together. */
  mergeSameGeometries(geometries: readonly NormalLineGeometry[]): NormalLineGeometry {
    return new NormalLineGeometry(
      this,
      geometries.flatMap((geometry) => geometry.runs),
    )
  }

  /** Its dashes as lines; each run by itself. */
  countRenderPointAndIndex() {
    return this.runs.map((points) => countRenderPointAndIndexDetail(points, this.lineType, this.lineTypeScale))
  }

  build(target: PieceTarget, at: Placement): void {
    addLines(target, at, this, this.runs)
  }
}

export function addLines(
  target: PieceTarget,
  at: Placement,
  look: LineLook,
  runs: readonly (readonly Point[])[],
): void {
  const { lineType, lineTypeScale, lineWeight } = look
  const period = patternPeriod(lineType, lineTypeScale)
  const wide = lineWeight > 1
  const shape = target.shape.begin(period ? (wide ? 'wideDash' : 'dash') : wide ? 'wide' : 'line')
  const pattern = period ? target.pattern(dashesOf(lineType), period * scaleOf(at)) : 0
  const solid = period ? target.pattern([], 1) : 0
  const add = wide ? addWideRun : addThinRun
  for (const points of runs) {
    if (!checkPointCorrect(points)) continue
    const way = period ? wayAlong(points, lineType as LineTypeRecord, period) : undefined
    const word = way ? pattern : solid
    const run = {
      points: at.matrix ? points.map((p) => transform(p, at.matrix as MatrixRecord)) : points,
      way: way ?? (period ? points.map(() => 0) : undefined),
    }
    if (at.clips.length) for (const part of clipRuns([run], at.clips)) add(shape, part, word)
    else add(shape, run, word)
  }
  target.add(shape, look, lineWeight)
}
