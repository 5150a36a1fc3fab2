/*
 * Keeps a line type, its scale and a weight for things drawn with lines, and turns their runs of
 * points into shapes. Subclasses pass runs to the thin or the wide entry; both end in one private
 * method that places the points, measures the pattern along them, cuts them to the clips and gives
 * the target one shape for all runs. The uniforms are a path of their own: they report dash
 * lengths fitted to a single run and draw nothing.
 */
import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { countPatterns, countPointAllLength, dashesOf, isClosed, patternPeriod, wayAlong } from '../lines/dashes.ts'
import { addPlainRun, addThinRun, addWideRun, checkPointCorrect, lineShader } from '../lines/lines.ts'
import { lineTypeHasText } from '../letters/lineTypeTexts.ts'
import { LeafGeometry, Rank, type Uniforms } from './gpuGeometry.ts'
import { clipRuns, scaleOf } from './placing.ts'
import type { LineLook, PieceTarget, Placement } from './target.ts'

type Runs = readonly (readonly Point[])[]

/** Something drawn with a line, which may have gaps. */
export abstract class BaseDashGeometry extends LeafGeometry implements LineLook {
  readonly rank = Rank.line
  lineType?: LineTypeRecord
  lineTypeScale?: number
  lineWeight: number

  constructor(look: LineLook) {
    super(look)
    this.lineType = look.lineType
    this.lineTypeScale = look.lineTypeScale
    this.lineWeight = look.lineWeight
  }

  override get look(): LineLook {
    const { lineType, lineTypeScale, lineWeight } = this
    return { ...super.look, lineType, lineTypeScale, lineWeight }
  }

  setLineType(lineType: LineTypeRecord | undefined): void {
    this.lineType = lineType
  }

  setLineTypeScale(scale: number | undefined): void {
    this.lineTypeScale = scale
  }

  setLineWeight(weight: number): void {
    this.lineWeight = weight
  }

  /** Whether it writes the texts of that line type. */
  checkRenderLineTypeText(lineType: LineTypeRecord | undefined): boolean {
    return lineTypeHasText(lineType)
  }

  static readonly countPointAllLength = countPointAllLength

  /** Where its patterns lie, if that is a single run with ends. */
  protected get run(): readonly Point[] | undefined {
    // Without points here, getUniforms reports the nominal period, not one fitted to the length.
    return undefined
  }

  /** With the lengths of dashes and gaps as they are shown, in drawing units. */
  override getUniforms(color?: string, opacity?: number): Uniforms {
    const { lineType, lineTypeScale, run } = this
    const uniforms = super.getUniforms(color, opacity)
    const period = patternPeriod(lineType, lineTypeScale)
    let shown = period
    if (lineType && period && run) {
      const length = countPointAllLength(run)
      const patterns = countPatterns(length, isClosed(run, length), lineType, period)
      // Zero patterns yields 0 instead of a division by zero, and the line then counts as solid. A
      // closed run of 105 with a period of 10 holds 10.5 patterns, gets 11, and shows one every
      // 9.545 units.
      shown = patterns && length / patterns
    }
    if (!shown) return { ...uniforms, lineTypeArrSize: 1, shapeArr: [1] }
    // A scale of 0 or undefined counts as 1. The sign is dropped so that dashes stay above 0 and
    // gaps below it.
    const scale = Math.abs(lineTypeScale || 1) * (shown / period)
    const shapeArr = dashesOf(lineType).map((length) => length * scale)
    return { ...uniforms, lineTypeArrSize: shapeArr.length, shapeArr }
  }

  /** Lines as thin as can be. */
  protected initLineGeometry(target: PieceTarget, at: Placement, runs: Runs): void {
    this.addRuns(target, at, runs, false)
  }

  /** Lines with a width. */
  protected initMeshLineGeometry(target: PieceTarget, at: Placement, runs: Runs): void {
    this.addRuns(target, at, runs, true)
  }

  private addRuns(target: PieceTarget, at: Placement, runs: Runs, isWide: boolean): void {
    const { lineType, lineTypeScale } = this
    const { matrix, clips } = at
    const period = patternPeriod(lineType, lineTypeScale)
    const shape = target.shape.begin(lineShader(isWide, period > 0))
    // Thin, gapless and unclipped runs need neither a way nor a cut, so the matrix is simply
    // passed on with the points.
    if (!isWide && !period && !clips.length) {
      for (const points of runs) if (checkPointCorrect(points)) addPlainRun(shape, points, matrix)
      target.add(shape, this, this.lineWeight)
      return
    }
    const add = isWide ? addWideRun : addThinRun
    // The points are transformed further down, so the registered period takes the scale of the
    // placement. The way is measured on the untransformed points and therefore uses the unscaled
    // period.
    const pattern = period ? target.pattern(dashesOf(lineType), period * scaleOf(at)) : 0
    const solid = period ? target.pattern([], 1) : 0
    // Only dashes and dots make corners: their middle lies on the end.
    const endsInGap = period > 0 && dashesOf(lineType)[0] < 0
    for (const points of runs) {
      if (!checkPointCorrect(points)) continue
      const way = period ? wayAlong(points, lineType as LineTypeRecord, period) : undefined
      // The shader was chosen once for all runs, so a run that gets no way still lands in a dash
      // shape: it takes the gapless pattern and zeros as its way.
      const word = way ? pattern : solid
      const run = {
        points: matrix ? points.map((p) => transform(p, matrix)) : points,
        way: way ?? (period ? points.map(() => 0) : undefined),
        cutStart: way && endsInGap,
        cutEnd: way && endsInGap,
      }
      if (clips.length) for (const part of clipRuns([run], clips)) add(shape, part, word)
      else add(shape, run, word)
    }
    target.add(shape, this, this.lineWeight)
  }
}
