import type { PolylineItem } from '#geometry/types.ts'
import { addBands, bandAxis } from '../bands.ts'
import { patternPeriod } from '../dashes.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { dashesOf, NormalLineGeometry, type Stroke } from './normalLineGeometry.ts'
import { clipped, movePoints, scaleOf } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

/** The band of a polyline with widths. Far out it is thinner than a pixel; its axis shows then. */
export class PolylineGeometry extends LeafGeometry {
  readonly rank = Rank.line
  override readonly pieces = 2
  private readonly axis: NormalLineGeometry

  constructor(
    look: Look,
    readonly items: readonly PolylineItem[],
    readonly closed: boolean,
    readonly stroke: Stroke,
    /** Its arcs look round up to this many pixels a drawing unit. */
    readonly scale: number,
  ) {
    super(look)
    const isDashed = patternPeriod(stroke.lineType, stroke.lineTypeScale) > 0
    this.axis = new NormalLineGeometry(look, bandAxis(items, scale, isDashed), { ...stroke, width: 1 })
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
