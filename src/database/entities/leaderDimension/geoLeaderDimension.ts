/*
 * Works out what a leader looks like from its record, its style and the text it points to. The
 * constructor settles the path once, adding a bend before a steep end, and the entities getter
 * turns that path into a line or spline plus an arrowhead. Nothing is updated later: when the
 * record, the style or the text changes, a new object has to be made. The pieces are temporary
 * entities of the drawing.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { directionAngle, toRadian } from '#geometry/base/angle.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, cross, distance, dot, mul, sub } from '#geometry/base/vec.ts'
import { arrowAlong, arrowEntities, behindArrow } from '../dimension/arrowModels.ts'
import { dimensionFrameScale } from '../dimension/frameSetting.ts'
import { weightOf } from '../dimension/geoDimension.ts'
import type { StyleWeight } from '../dimension/style.ts'
import type { DbDimensionStyleInfo } from '../dimension/styleInfo.ts'
import type { DbPolyline } from '../polyline/polyline.ts'
import type { DbSpline } from '../spline/spline.ts'
import type { DbBaseText } from '../text/baseText.ts'

export type LeaderKind = 'LineWithArrow' | 'LineWithNoArrow' | 'SplineWithArrow' | 'SplineWithNoArrow'

export interface LeaderDimensionAttrs extends EntityAttrs {
  type: LeaderKind
  /** From the arrow to the text. */
  points: Point[]
  /** The text at the last point. */
  annoId?: string
  styleId?: string
  /** What it sets itself, over its style. */
  arrowType?: string
  /**
   * Overrides the size from the style and, like it, is taken before the overall scale. Scaling a
   * leader writes it.
   */
  arrowSize?: number
  dimlwd?: StyleWeight
  /**
   * Wins over lineColor, which in turn wins over the colour of the style.
   */
  dimclrd?: string
  fontFamily?: string
  textColor?: string
  lineColor?: string
}

/** Steeper than this a leader meets its text over a short level line. */
const STEEP = Math.sin(toRadian(15))

/** Makes the picture of a leader: its line and what stands at its first point. */
export class GeoLeaderDimension {
  /** The points of the record with the bend before the last one. */
  readonly path: Point[]
  /**
   * True when path has one point more than the record. Code that stores points taken from path
   * must leave out the next to last.
   */
  readonly shouldBeBend: boolean

  constructor(
    readonly attrs: LeaderDimensionAttrs,
    private readonly drawing: DbDrawing,
    private readonly style: DbDimensionStyleInfo,
    text?: DbBaseText,
  ) {
    const { points } = attrs
    const bend = text && this.bendBefore(points, text)
    this.shouldBeBend = Boolean(bend)
    // Without a bend this is the record's own array, so it must not be changed in place. With
    // arrows 10 long and a text to the right, (0, 0), (40, 40) becomes (0, 0), (30, 40), (40, 40).
    this.path = bend ? [...points.slice(0, -1), bend, points[points.length - 1]] : points
  }

  get isLine(): boolean {
    return this.attrs.type === 'LineWithArrow' || this.attrs.type === 'LineWithNoArrow'
  }
  get isSpline(): boolean {
    return this.attrs.type === 'SplineWithArrow' || this.attrs.type === 'SplineWithNoArrow'
  }
  get arrowType(): string {
    // An empty name falls back to the style, whereas for the size just below a 0 of the record
    // counts.
    return this.attrs.arrowType || this.style.getArrow().leader
  }
  /** Before the overall scale. */
  get arrowSize(): number {
    return this.attrs.arrowSize ?? this.style.getArrow().size
  }
  private get drawnArrowSize(): number {
    // A scale of 0 or none counts as 1.
    return this.arrowSize * (this.style.getFit().dimScale || 1) * dimensionFrameScale(this.drawing)
  }

  private bendBefore(points: readonly Point[], text: DbBaseText): Point | undefined {
    const [before, last] = points.slice(-2)
    const size = this.drawnArrowSize
    // A record with fewer than two points has no last segment, and the level line is as long as
    // the arrow, so without a size there is none.
    if (!last || !size) return undefined
    const angle = toRadian(text.getAngle())
    const way = { x: Math.cos(angle), y: Math.sin(angle) }
    // The cross product is the segment's length times the sine of its angle to the text, so
    // comparing it with STEEP times the length needs no division. To (40, 40) it is 40 against
    // about 14.6 and bends; to (40, 5) it is 5 against about 10.4 and doesn't.
    const rise = Math.abs(cross(way, sub(last, before)))
    if (rise <= STEEP * distance(before, last)) return undefined
    const { middleMiddle } = text.getTextAreaAroundPoints()
    const isTextAhead = dot(way, sub(middleMiddle, last)) >= 0
    // The bend lies on the side away from the middle of the text, so that the level line leads
    // towards it and not through it.
    return add(last, mul(way, isTextAhead ? -size : size))
  }

  private lineStyle(): EntityAttrs {
    const { layerId, opacity, dimclrd, dimlwd, lineColor } = this.attrs
    const { color, style, weight } = this.style.getLine().dimensionLine
    return {
      ...(layerId && { layerId }),
      ...(opacity !== undefined && { opacity }),
      color: dimclrd || lineColor || color,
      lineType: style,
      lineWeight: weightOf(dimlwd ?? weight),
    }
  }

  getPolyline(path: readonly Point[] = this.path): DbPolyline {
    const { dataArray } = GeoPolyline.fromPoints(path)
    return this.drawing.createTempEntity<DbPolyline>(ObjectNameEnum.PolylinePlus, {
      ...this.lineStyle(),
      closed: false,
      dataArray,
    })
  }
  getSpline(path: readonly Point[] = this.path): DbSpline {
    return this.drawing.createTempEntity<DbSpline>(ObjectNameEnum.Spline, {
      ...this.lineStyle(),
      type: 'fitPoint',
      fitPoints: [...path],
      knotParameterization: 'Chord',
      degree: 3,
      closed: false,
    })
  }

  get entities(): DbEntity[] {
    const { path } = this
    // An unknown type draws nothing at all, not even a plain line.
    if (path.length < 2 || (!this.isLine && !this.isSpline)) return []
    const size = this.attrs.type.endsWith('WithArrow') ? this.drawnArrowSize : 0
    // A straight leader takes its direction from its first two points, a bowed one from its
    // tessellated curve, so that the arrowhead follows the bow.
    const [tip, back] = this.isLine ? path : arrowAlong(this.getSpline().getTessellationPoints(), size)
    const place = { tip, angle: directionAngle(back, tip), size }
    // Shortens the line where the arrowhead is open, so it doesn't show inside. With size 0 the
    // line starts at the tip.
    const shown = behindArrow(path, this.arrowType, size)
    return [
      this.isLine ? this.getPolyline(shown) : this.getSpline(shown),
      ...arrowEntities(this.drawing, this.arrowType, place, this.lineStyle()),
    ]
  }
}
