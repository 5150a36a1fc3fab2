import type { LetterRun } from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { clipped, getDisplaySimpleDisplayLen, transformBuffer } from './placing.ts'
import { PolygonTextGeometry } from './polygonTextGeometry.ts'
import type { PieceTarget, Placement } from './target.ts'

/** What a line type writes along a line. */
export const initLineTypeTextGeometry = (letters: readonly LetterRun[], color: string, opacity?: number) =>
  letters.length ? [new TextGeometry({ color, opacity }, letters)] : []

/** Letters lower than this many pixels are drawn as bars. */
const READABLE_HEIGHT = 4
/** Up to this many pixels letters look round as they are cut at first. */
const ROUND_HEIGHT = 60
/** Of longer texts the letters are cut less finely. */
const MAX_FINE_LETTERS = 16_000

/** A text: far away there are bars in place of its letters. */
export class TextGeometry extends PolygonTextGeometry {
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
    const displayLen = getDisplaySimpleDisplayLen(this.simpleDisplayLen, at)
    target.addSimpleGeometry(clipped(bars, at, target), this, 2, {
      bbox: bars.bbox(),
      displayLen,
      roundLen: (displayLen * READABLE_HEIGHT) / ROUND_HEIGHT,
      widths: [0, this.lineWeight],
      build: (part, _, shape, fineness) =>
        part === 0 ? this.areas(target, at, shape, this.affordable(fineness)) : this.strokes(target, at, shape),
    })
  }

  private affordable(fineness = 0): number {
    const letters = this.runs.reduce((sum, { text }) => sum + text.length, 1)
    return Math.max(0, Math.min(fineness, Math.floor(Math.log2(MAX_FINE_LETTERS / letters))))
  }
}
