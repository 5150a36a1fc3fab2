/*
 * Turns the segments of a break line into polylines and into the outline that a covering needs.
 * `segments` comes first in both: it splits an axis into the two lines of a pair and passes
 * everything else on. `getBreakPoints` then puts the zigzags into each one, so that the outline
 * follows the same breaks as the drawn lines. Nothing is stored, each getter works from the attrs
 * anew.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, leftNormal, lerp, mul, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { ZIGZAG, zigzagAt } from '#plugins/shared/leaders/zigzag.ts'
import { GeoSymbolDimension } from '../../../shared/annotation/geoSymbolDimension.ts'
import type { SymbolDimensionAttrs } from '../../../shared/annotation/symbolDimension.ts'

export const BreakLineParam = {
  SINGLEBREAK: 'SINGLEBREAK',
  DOUBLEBREAK: 'DOUBLEBREAK',
  RECTBREAK: 'RECTBREAK',
  MULTIPLEBREAK: 'MULTIPLEBREAK',
} as const

export interface BreakSegment {
  start: Point
  end: Point
  /** 0 for a plain side. */
  breakNum: number
}

export interface BreakLineAttrs extends SymbolDimensionAttrs {
  dataArray: BreakSegment[]
  dimensionType: string
  /** Of the zigzag. */
  breakScale: number
  /** Between the lines of a pair, on paper. */
  doubleBreakWidth: number
  /**
   * Leaves out the sides without breaks when drawing, though they still belong to the outline.
   */
  hideSide: boolean
  /** Hides what lies outside of it, or inside; without a value it hides nothing. */
  cutOuter?: boolean | null
  /** Round all that is hidden outside. */
  outer?: Point[] | null
}

export class GeoBreakLineDimension extends GeoSymbolDimension<BreakLineAttrs> {
  private get scale(): number {
    const { breakScale, drawingRatio } = this.attrs
    // The zigzag has its full size at 1:100: a `breakScale` of 1 at 1:50 gives 0.5. Without a
    // ratio `breakScale` is used as it is.
    return drawingRatio ? (breakScale * drawingRatio) / 100 : breakScale
  }

  /** A line that is too short for its breaks stays plain. */
  getBreakPoints(start: Point, end: Point, count = 1): Point[] {
    const { scale } = this
    // All breaks have to fit end to end: with a zigzag 200 long, three of them need at least 600.
    if (count < 1 || distance(start, end) < distance(ZIGZAG[0], ZIGZAG[3]) * scale * count) return [start, end]
    const angle = directionAngle(start, end)
    // Each break stands in the middle of its equal share, for two of them at 1/4 and 3/4.
    const breaks = Array.from({ length: count }, (_, i) => zigzagAt(lerp(start, end, (i + 0.5) / count), angle, scale))
    return [start, ...breaks.flat(), end]
  }

  /** Both lines beside an axis. */
  getDoubleNewDataArray(): BreakSegment[] {
    const { dataArray, drawingRatio, doubleBreakWidth } = this.attrs
    const [{ start, end, breakNum }] = dataArray
    const across = mul(leftNormal(unit(sub(end, start))), (drawingRatio * doubleBreakWidth) / 2)
    return [across, mul(across, -1)].map((away) => ({ start: add(start, away), end: add(end, away), breakNum }))
  }

  private get segments(): BreakSegment[] {
    const { dataArray, dimensionType } = this.attrs
    // A pair stored as two segments has its lines already and must not be split again.
    const isAxis = dimensionType === BreakLineParam.DOUBLEBREAK && dataArray.length === 1
    return isAxis ? this.getDoubleNewDataArray() : dataArray
  }

  /** The way round what a pair or a closed shape encloses; a single line encloses nothing. */
  get outline(): Point[] {
    const { segments } = this
    const paths = segments.map(({ start, end, breakNum }) => this.getBreakPoints(start, end, breakNum))
    if (this.attrs.dimensionType === BreakLineParam.DOUBLEBREAK && paths.length === 2)
      return [...paths[0], ...paths[1].toReversed()]
    // The last segment has to end where the first begins. Each path then drops its first point,
    // which is the last one of the path before it.
    const isRing = segments.every(({ end }, i) => samePoint(end, segments[(i + 1) % segments.length].start))
    return segments.length > 2 && isRing ? paths.flatMap((path) => path.slice(1)) : []
  }

  override get entities(): DbEntity[] {
    const { hideSide, layerId } = this.attrs
    const { segments } = this
    const broken = segments.filter(({ breakNum }) => breakNum > 0)
    const plain = hideSide ? [] : segments.filter(({ breakNum }) => !(breakNum > 0))
    return [
      ...broken.map(({ start, end, breakNum }) => this.createPolylineModel(this.getBreakPoints(start, end, breakNum))),
      ...plain.map(({ start, end }) => {
        const side = this.createPolylineModel([start, end])
        if (layerId) side.replaceAttrs({ ...side.attrs, color: DEFAULT_COLOR.grey })
        return side
      }),
    ]
  }
}
