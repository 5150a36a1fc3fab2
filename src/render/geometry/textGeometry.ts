import type { LetterRun } from '#database/core/renderer.ts'
import { Matrix } from '#geometry/matrix.ts'
import { addThinRun, addWideRun } from '../lines.ts'
import type { Shape } from '../mesh.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipped, clipRuns, getDisplaySimpleDisplayLen, transformBuffer, place } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/** What a line type writes along a line. */
export const initLineTypeTextGeometry = (letters: readonly LetterRun[], color: string, opacity?: number) =>
  letters.length ? [new TextGeometry({ color, opacity }, letters)] : []

/** Letters lower than this many pixels are drawn as bars. */
const READABLE_HEIGHT = 4

interface TextLook extends Look {
  lineWeight?: number
}

export class TextGeometry extends LeafGeometry {
  readonly rank = Rank.text

  /** Of letters that are drawn by strokes, in pixels. */
  readonly lineWeight: number

  constructor(
    look: TextLook,
    readonly runs: readonly LetterRun[],
  ) {
    super(look)
    this.lineWeight = look.lineWeight ?? 1
  }

  override get look(): TextLook {
    return { ...super.look, lineWeight: this.lineWeight }
  }

  override get pieces(): number {
    return 3
  }

  get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.text
  }

  /** Where a pixel covers more than this, bars take the place of the letters. */
  get simpleDisplayLen(): number {
    const heights = this.runs.map((run) => run.size * Matrix.calcScaleValue(run.matrix))
    return Math.max(0, ...heights) / READABLE_HEIGHT
  }

  build(target: PieceTarget, at: Placement): void {
    const { glyphs } = target
    const bars = target.shape.begin('veil')
    for (const run of this.runs) glyphs?.addBars(bars, run)
    transformBuffer(bars, at.matrix)
    target.addSimpleGeometry(clipped(bars, at, target), this, 2, {
      bbox: bars.bbox(),
      displayLen: getDisplaySimpleDisplayLen(this.simpleDisplayLen, at),
      widths: [0, this.lineWeight],
      build: (part, _, shape) => (part === 0 ? this.areas(target, at, shape) : this.strokes(target, at, shape)),
    })
  }

  areas(target: PieceTarget, at: Placement, shape: Shape): Shape {
    shape.begin('area')
    for (const run of this.runs) target.glyphs?.addAreas(shape, run)
    transformBuffer(shape, at.matrix)
    return clipped(shape, at, target)
  }

  strokes(target: PieceTarget, at: Placement, shape: Shape): Shape {
    const isWide = this.lineWeight > 1
    shape.begin(isWide ? 'wide' : 'line')
    const strokes = this.runs.flatMap((run) => target.glyphs?.strokes(run) ?? [])
    const runs = strokes.map((points) => ({ points: points.map((p) => place(p, at)) }))
    for (const run of clipRuns(runs, at.clips)) (isWide ? addWideRun : addThinRun)(shape, run)
    return shape
  }
}
