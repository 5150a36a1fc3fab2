/*
 * Implements a full circle on a record of centre and radius, from which its geometry, box, grips
 * and properties are derived. Edits don't write into the record but hand a new one to
 * `replaceAttrs`. Where the result can't be a circle, a method answers another entity instead: an
 * ellipse after uneven scaling, an arc after a break, an elliptical arc as the preview of a trim.
 * Diameter, perimeter and area are not stored; they are computed when read and turned back into a
 * radius when set.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import type { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RenderOptions } from '#database/core/objects/renderer.ts'
import { TWO_PI } from '#geometry/base/angle.ts'
import { arcBetween } from '#geometry/arc/arcMath.ts'
import { GeoCircle } from '#geometry/arc/circle.ts'
import { transformedAxes } from '#geometry/ellipse/ellipseMath.ts'
import type { Bbox, CircleRecord, MatrixRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, samePoint, transform } from '#geometry/base/vec.ts'
import { stepsAlong } from '../base/along.ts'
import type { AttachedProps } from '../base/attached.ts'
import { similarityOf } from '../base/motions.ts'
import { pointItems, shapeGroup, sizeItem } from '../base/propertyRows.ts'
import { getCircleRenderSplitNum, piecesOfTurn } from '../base/precision.ts'
import { commonTangentPoints, preciseTangent, type Round, trimmedArc } from '../base/round.ts'
import { DbRoundCurve } from '../base/roundCurve.ts'

export interface CircleAttrs extends EntityAttrs, CircleRecord {
  customedProps?: AttachedProps
}

/** A circle; parameters along it run clockwise from its top point. */
export class DbCircle extends DbRoundCurve<CircleAttrs, GeoCircle> {
  static override readonly typeName: string = ObjectNameEnum.Circle
  static override readonly drawingAttributeName: string = 'circles'

  /**
   * The shared tangent functions, reachable from the class without a circle at hand.
   */
  static getPublicTangentPointsByTwoModel = commonTangentPoints
  static getPreciseTanget = preciseTangent

  /**
   * Once there are `customedProps`, both id lists are arrays, so readers needn't check them;
   * whatever is not an array becomes an empty one. A record without `customedProps` stays without.
   */
  override beforeSetAttrs(record: CircleAttrs): CircleAttrs {
    const base = super.beforeSetAttrs(record)
    const { customedProps: props } = base
    if (!props || (Array.isArray(props.centerMarkIds) && Array.isArray(props.datumIds))) return base
    const list = (ids: unknown) => (Array.isArray(ids) ? ids : [])
    // Builds new objects, so the props that were handed in are not written into.
    return {
      ...base,
      customedProps: { ...props, centerMarkIds: list(props.centerMarkIds), datumIds: list(props.datumIds) },
    }
  }

  protected makeGeo(): GeoCircle {
    const { cx, cy, radius } = this.attrs
    return new GeoCircle(cx, cy, radius)
  }
  protected get round(): Round {
    return { circle: this.attrs }
  }

  override closed(): boolean {
    return true
  }
  override center(): Point {
    return { x: this.attrs.cx, y: this.attrs.cy }
  }
  /** Where parameters begin. */
  start(): Point {
    // The top point, where parameter 0 and parameter 1 meet.
    return { x: this.attrs.cx, y: this.attrs.cy + this.attrs.radius }
  }
  override calculateBbox(): Bbox {
    const { cx, cy, radius } = this.attrs
    return { minX: cx - radius, minY: cy - radius, maxX: cx + radius, maxY: cy + radius }
  }

  override getTessellationPoints(level?: PrecisionLevel): Point[] {
    return this.toGeo().getTessellationPoints(getCircleRenderSplitNum(level))
  }
  /**
   * The number of pieces depends on the radius and the render options here, whereas
   * `getTessellationPoints` goes by a precision level alone.
   */
  protected drawnPoints(options: RenderOptions): Point[] {
    return this.makeGeo().getTessellationPoints(piecesOfTurn(this.attrs.radius, options))
  }

  // ----- transformations -----

  protected transformed(tf: MatrixRecord): CircleRecord {
    const { x: cx, y: cy } = transform(this.center(), tf)
    // The `!` relies on `transformBy`, which passes on only matrices for which `similarityOf` has
    // an answer.
    return { cx, cy, radius: this.attrs.radius * similarityOf(tf)!.factor }
  }

  /** Uneven scaling makes an ellipse of it. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    if (similarityOf(tf)) return super.transformBy(tf, skipChangedKeys)
    const { x: cx, y: cy } = transform(this.center(), tf)
    const { radius } = this.attrs
    const axes = transformedAxes({ rx: radius, ry: radius }, tf)
    // This circle itself stays unchanged; the caller has to put the answered ellipse in its place.
    return this._drawing.createTempEntity(ObjectNameEnum.Ellipse, { ...this.inheritedAttrs(), cx, cy, ...axes })
  }

  // ----- grips -----

  override getGripPoints(): Point[] {
    // The order is what `moveGripPointsAt` expects: the centre first, then the four quadrants.
    return [this.center(), ...this.getQuadrantPoints()]
  }

  override moveGripPointsAt(index: number, { x, y }: Point): void {
    if (index === 0) this.replaceAttrs({ ...this.attrs, cx: x, cy: y })
    const radius = distance(this.center(), { x, y })
    // Each quadrant grip sets the radius to the cursor's distance from the centre, whatever the
    // direction: centre (0, 0) and cursor (3, 4) give 5. A cursor right on the centre changes
    // nothing, so the radius never becomes 0 this way.
    if (index > 0 && index <= 4 && radius > 0) this.replaceAttrs({ ...this.attrs, radius })
  }

  /** With fields at the cursor they show the new radius. */
  override getStartGripPoint(index: number, origin: DbEntity, isDynamic: boolean): Point | undefined {
    // Measured from the centre of the circle as it was before the drag; the centre grip has no
    // such point.
    return isDynamic && index > 0 ? (origin as DbCircle).center() : undefined
  }

  // ----- along the circle -----

  override getParamAtPoint(point: Point): number | undefined {
    if (!this.isPtOnCurve(point)) return undefined
    // The share of the perimeter between the top point and this one.
    return this.toGeo().getSubArcLength(this.start(), point) / this.getLength()
  }

  override getPointAtParam(param: number): Point | undefined {
    // Written as a negation so that NaN is turned away too.
    if (!(param >= 0 && param <= 1)) return undefined
    // Angles grow anticlockwise, hence the minus: 0.25 gives angle 0, the right point, and 0.5
    // gives the bottom. Both ends answer `start()` itself, so no rounding parts them.
    return param === 0 || param === 1 ? this.start() : this.toGeo().pointByAngle(Math.PI / 2 - param * TWO_PI)
  }

  override getEqualDistancePoints(step: number): Point[] {
    const length = this.getLength()
    // Distances become parameters from 0 to 1; one beyond the length would have no point, and the
    // `!` would hide that.
    return stepsAlong(step, length, true).map((d) => this.getPointAtParam(d / length)!)
  }

  /** Two half circles. */
  override toPolylineItem(): PolylineItem[] {
    const { cx, cy, radius } = this.attrs
    const right = { x: cx + radius, y: cy }
    const left = { x: cx - radius, y: cy }
    const half = { type: 'arc', startWidth: 0, endWidth: 0, radius, isLargeArc: true, isSweep: false } as const
    return [
      { ...half, startPoint: right, endPoint: left },
      { ...half, startPoint: { ...left }, endPoint: { ...right } },
    ]
  }

  // ----- cutting and offset -----

  /** The part clockwise from the first point to the second. */
  override getBreakCurves(pos1: Point, pos2: Point): DbEntity[] {
    // The points may lie off the circle; each is first moved to the nearest place on it. Their
    // order matters: top to right gives a quarter, right to top the other three quarters.
    const [from, to] = [pos1, pos2].map((pos) => this.toGeo().getNearestPoint(pos))
    // Two picks that land on one place leave no arc to build.
    if (samePoint(from, to)) return []
    const piece = arcBetween(this.center(), from, to, true)
    return [this._drawing.createTempEntity(ObjectNameEnum.Arc, { ...this.inheritedAttrs(), ...piece })]
  }

  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    if (points.length < 2) return undefined
    // Equal points stand for the whole circle, which keeps its own type in the preview.
    if (samePoint(points[0], points[1])) return this._drawing.createPreviewEntity(this.typeName, this.copiedAttrs())
    const piece = trimmedArc(this.round, points)
    return this._drawing.createPreviewEntity(ObjectNameEnum.EllipseArc, { ...this.inheritedAttrs(), ...piece })
  }

  /** Outwards for a positive distance, or towards the point. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    const geo = this.toGeo()
    const moved = geo.getOffsetCurves(this.offsetDistance(d, point))
    // Getting the very same geometry back means that there is no offset circle, so the test is for
    // identity, not for equal values.
    if (moved === geo) return []
    const { cx, cy, radius } = moved
    return [this._drawing.createTempEntity(ObjectNameEnum.Circle, { cx, cy, radius })]
  }

  override getExplodesToSnap() {
    // Hands over the record itself, not a copy, so it is for reading only.
    return [{ typeName: this.typeName, attributes: this.attrs }]
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    const upper = { intlParams: { upper: true } }
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('cx', 'cy', 'noun.property.circleCenterCoordinates'),
        sizeItem('radius', 'noun.radius', upper),
        sizeItem('diameter', 'noun.diameter', { ...upper, reload: true }),
        sizeItem('length', 'noun.perimeter', { reload: true }),
        sizeItem('area', 'word.area', { reload: true }),
      ]),
    ]
  }

  /**
   * Answers the three rows that `getProperty` lists but the record doesn't hold.
   */
  override getPropertyByKey(key: string): unknown {
    if (key === 'diameter') return 2 * this.attrs.radius
    if (key === 'length') return this.getLength()
    if (key === 'area') return this.getArea()
    return super.getPropertyByKey(key)
  }

  /**
   * Any of the four sizes ends up as a new radius around the same centre: a diameter of 10 gives
   * 5. Other keys go to the base class.
   */
  override setProperty(key: string, value: unknown): void {
    const radiusOf = radiusFrom[key]
    if (!radiusOf) {
      super.setProperty(key, value)
      return
    }
    const radius = radiusOf(Number(value))
    // Zero, negative numbers and text that isn't a number all fail this test, NaN included, and
    // the circle stays as it was.
    if (radius > 0) this.replaceAttrs({ ...this.attrs, radius })
  }
}

/**
 * The inverse of the sizes in `getPropertyByKey`, so both must change together. It may stand below
 * the class because it is read only when a property is set, after the module has loaded.
 */
const radiusFrom: Record<string, ((value: number) => number) | undefined> = {
  radius: (value) => value,
  diameter: (value) => value / 2,
  length: (value) => value / TWO_PI,
  // An area of about 78.54 gives the root of 25, a radius of 5. A negative area gives NaN, which
  // `setProperty` ignores.
  area: (value) => Math.sqrt(value / Math.PI),
}

/**
 * Tests the class, so subclasses pass, while a plain record of a circle doesn't.
 */
export const isDbCircle = (object: unknown): object is DbCircle => object instanceof DbCircle
