/*
 * Holds polylines that share one line look, as a list of runs that aren't connected with each
 * other. Neighbouring geometries can be grouped and then merged into one by joining their run
 * lists, which saves pieces. Building chooses between a wide and a thin path by line weight, and a
 * line type with texts also yields a geometry for its letters.
 */
import type { Point } from '#geometry/base/types.ts'
import { patternPeriod } from '../lines/dashes.ts'
import { getMeshLineIndices, lineShader } from '../lines/lines.ts'
import { lineTypeLetters } from '../letters/lineTypeTexts.ts'
import { countRenderPointAndIndexDetail } from '../lines/splitPoints.ts'
import { BaseDashGeometry } from './baseDashGeometry.ts'
import { type GEOMETRY_TYPE, getMeshTypeFromShader } from './geometryType.ts'
import type { GpuGeometry } from './gpuGeometry.ts'
import type { LineLook, PieceTarget, Placement } from './target.ts'
import { initLineTypeTextGeometry } from './textGeometry.ts'

/** A piece of more runs would be drawn whole although little of it is in view. */
const MAX_RUNS = 500

/** Connected runs of segments. */
export class NormalLineGeometry extends BaseDashGeometry {
  constructor(
    look: LineLook,
    public runs: readonly (readonly Point[])[],
  ) {
    super(look)
  }

  get geometryType(): GEOMETRY_TYPE {
    // The same limit as in `build`: a weight above 1 is wide. A period of 0 means a solid line.
    const isDashed = patternPeriod(this.lineType, this.lineTypeScale) > 0
    return getMeshTypeFromShader(lineShader(this.lineWeight > 1, isDashed))
  }

  setPosition(points: readonly Point[]): void {
    // Replaces all runs by a single one.
    this.runs = [points]
  }

  removeAttr(): void {
    this.runs = []
  }

  static readonly getMeshLineIndices = getMeshLineIndices

  /** With the texts that its line type writes. */
  initGeometry(): GpuGeometry {
    const { runs, lineType, lineTypeScale } = this
    // Without texts the line itself is the whole result.
    if (!lineType || !this.checkRenderLineTypeText(lineType)) return this
    const letters = lineTypeLetters(runs, lineType, lineTypeScale)
    return this.returnInitGeometryRes(initLineTypeTextGeometry(letters, this.color, this.opacity))
  }

  /** Of geometries in one colour: neighbours that can be drawn in one piece. Only lines are joined. */
  static groupBySelf(geometries: readonly GpuGeometry[]): GpuGeometry[][] {
    const groups: GpuGeometry[][] = []
    let first: GpuGeometry | undefined
    let runs = 0
    for (const geometry of geometries) {
      // Each candidate is compared with the first of the open group only, which is enough because
      // `goesWith` tests for equal values. The count is checked before adding, so a group may pass
      // the limit: 499 runs still take in a geometry of 10, and the next one begins a new group.
      if (first instanceof NormalLineGeometry && runs < MAX_RUNS && first.goesWith(geometry)) {
        groups[groups.length - 1].push(geometry)
        runs += geometry.runs.length
      } else {
        groups.push([geometry])
        // Whatever isn't such a line stays alone in its group and also separates the lines before
        // and after it, which keeps the drawing order.
        first = geometry
        runs = geometry instanceof NormalLineGeometry ? geometry.runs.length : 0
      }
    }
    return groups
  }

  private goesWith(other: GpuGeometry): other is NormalLineGeometry {
    // Colour isn't compared; the caller has to pass geometries of one colour. Line types are
    // compared by identity, so equal records that are separate objects don't go together.
    return (
      other instanceof NormalLineGeometry &&
      !this.needNewContainer &&
      !other.needNewContainer &&
      this.lineWeight === other.lineWeight &&
      this.lineType === other.lineType &&
      this.lineTypeScale === other.lineTypeScale
    )
  }

  /** One in place of several that go together. */
  mergeSameGeometries(geometries: readonly NormalLineGeometry[]): NormalLineGeometry {
    // The new geometry takes its look from this one. This one's runs are included only if it is in
    // the list itself.
    return NormalLineGeometry.mergeBuffer(new NormalLineGeometry(this, []), geometries)
  }

  static mergeBuffer(target: NormalLineGeometry, geometries: readonly NormalLineGeometry[]): NormalLineGeometry {
    // Builds a new outer list, so the sources keep theirs, but the point arrays are shared with
    // them.
    target.runs = geometries.flatMap((geometry) => geometry.runs)
    return target
  }

  protected override get run(): readonly Point[] | undefined {
    // With several runs, or none, there is no single run to answer.
    return this.runs.length === 1 ? this.runs[0] : undefined
  }

  /** Its dashes as lines; each run by itself. */
  countRenderPointAndIndex() {
    return this.runs.map((points) => countRenderPointAndIndexDetail(points, this.lineType, this.lineTypeScale))
  }

  build(target: PieceTarget, at: Placement): void {
    if (this.lineWeight > 1) this.initMeshLineGeometry(target, at, this.runs)
    else this.initLineGeometry(target, at, this.runs)
  }
}
