import type { Point } from '#geometry/types.ts'
import { along } from '#geometry/vec.ts'
import { patternPeriod } from '../dashes.ts'
import { lineTypeHasText } from '../lineTypeTexts.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { dashesOf, type Stroke } from './normalLineGeometry.ts'
import { place, scaleOf } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

export class LineGeometry extends LeafGeometry {
  readonly rank = Rank.line
  /** The line; areas and strokes of its letters. */
  override readonly pieces: number

  constructor(
    look: Look,
    readonly base: Point,
    readonly dir: Point,
    readonly both: boolean,
    readonly stroke: Stroke,
  ) {
    super(look)
    this.pieces = lineTypeHasText(stroke.lineType) ? 3 : 1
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
