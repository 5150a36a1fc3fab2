/*
 * Implements the full ellipse as a drawing entity on top of the behaviour it shares with
 * elliptical arcs. Its attributes are themselves an ellipse record, so most answers come straight
 * from them or from a geometry object built from them. Changes go through the attributes: grips
 * and transformations compute a new centre, radii and angle. Cutting can't leave a closed curve,
 * so break and trim yield elliptical arcs that inherit this entity's general attributes, while an
 * offset yields another ellipse.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import type { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { TWO_PI } from '#geometry/base/angle.ts'
import { GeoEllipse } from '#geometry/ellipse/ellipse.ts'
import { ellipseArcBetween } from '#geometry/ellipse/ellipseArcMath.ts'
import { eccentricAngle, ellipsePoint } from '#geometry/ellipse/ellipseMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import type { EllipseRecord, MatrixRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, samePoint, transform } from '#geometry/base/vec.ts'
import { stepsAlong } from '../base/along.ts'
import { turning } from '../base/motions.ts'
import { lengthItem, pointItems, shapeGroup, sizeItem } from '../base/propertyRows.ts'
import { getCircleRenderSplitNum } from '../base/precision.ts'
import { ellipseQuadrants, movedAxes, pointAtEndAngle, trimmedEllipseArc } from './edit.ts'
import { DbOval } from './oval.ts'

export interface EllipseAttrs extends EntityAttrs, EllipseRecord {}

/** Straight sides of an ellipse that becomes a polyline. */
const POLYLINE_SIDES = 50

/** An ellipse; parameters along it are eccentric angles from the positive end of its first axis. */
export class DbEllipse extends DbOval<EllipseAttrs, GeoEllipse> {
  static override readonly typeName: string = ObjectNameEnum.Ellipse
  static override readonly drawingAttributeName: string = 'ellipses'

  protected makeGeo(): GeoEllipse {
    const { cx, cy, rx, ry, angle } = this.attrs
    return new GeoEllipse(cx, cy, rx, ry, angle)
  }

  /**
   * The attributes already hold centre, radii and angle, so the shared code reads them without
   * conversion.
   */
  protected get ellipse(): EllipseRecord {
    return this.attrs
  }

  override closed(): boolean {
    return true
  }
  override center(): Point {
    return { x: this.attrs.cx, y: this.attrs.cy }
  }
  override getQuadrantPoints(): Point[] {
    return ellipseQuadrants(this.attrs)
  }
  override getTessellationPoints(level?: PrecisionLevel): Point[] {
    return this.toGeo().getTessellationPoints(getCircleRenderSplitNum(level))
  }
  /**
   * The centre is mapped as a point, while the axes are worked out anew, because an uneven scale
   * can change both radii and their angle.
   */
  protected transformed(tf: MatrixRecord): EllipseRecord {
    const { x: cx, y: cy } = transform(this.center(), tf)
    return { cx, cy, ...movedAxes(this.attrs, tf) }
  }

  // ----- grips -----

  /** The centre, then the ends of the first (1, 3) and the second axis (2, 4). */
  override getGripPoints(): Point[] {
    const [top, bottom, left, right] = this.getQuadrantPoints()
    return [this.center(), right, top, left, bottom]
  }

  /**
   * Grip 0 moves the centre. For the others just the distance from the centre counts, not the
   * direction: grip 1 dragged to (30, 40) about the origin gives rx = 50 and leaves the angle
   * alone. A zero or NaN radius is ignored.
   */
  override moveGripPointsAt(index: number, { x, y }: Point): void {
    const { attrs } = this
    if (index === 0) this.replaceAttrs({ ...attrs, cx: x, cy: y })
    const radius = distance(this.center(), { x, y })
    if (![1, 2, 3, 4].includes(index) || !(radius > 0)) return
    // Odd grips are the ends of the first axis, even ones those of the second, as `getGripPoints`
    // orders them.
    this.replaceAttrs({ ...attrs, [index % 2 ? 'rx' : 'ry']: radius })
  }

  /** The point at an angle, in degrees, as the palette of elliptical arcs counts it. */
  newTerminalPosByQuadrantPoint(degrees: number): Point {
    return pointAtEndAngle(this.attrs, degrees)
  }

  // ----- along the ellipse -----

  override getParamAtPoint(point: Point): number | undefined {
    if (!this.isPtOnCurve(point)) return undefined
    // Near the start the eccentric angle could come out just below a full turn; the comparison
    // pins it to 0.
    return samePoint(point, ellipsePoint(this.attrs, 0)) ? 0 : eccentricAngle(this.attrs, point)
  }
  override getPointAtParam(param: number): Point | undefined {
    // A full turn is evaluated as 0, so both limits give exactly the same point. Values outside
    // the range, and NaN, give undefined.
    return param >= 0 && param <= TWO_PI ? ellipsePoint(this.attrs, param === TWO_PI ? 0 : param) : undefined
  }

  override getEqualDistancePoints(step: number): Point[] {
    const geo = this.toGeo()
    const start = ellipsePoint(this.attrs, 0)
    const length = geo.getLength()
    // Steps run counterclockwise from the end of the first axis. A step that completes the length
    // returns the start itself instead of a computed point: radius 10 with steps of 5π gives four
    // points, the last at (10, 0).
    return stepsAlong(step, length, true).map((d) => (d === length ? start : geo.getNextPointInEllipse(start, d, true)))
  }

  override toPolylineItem(): PolylineItem[] {
    // The number of sides doesn't depend on size, so the polyline strays further from a larger
    // ellipse.
    return itemsThrough(this.toGeo().getTessellationPoints(POLYLINE_SIDES))
  }

  toSVGJSON() {
    const { cx, cy, rx, ry, angle = 0 } = this.attrs
    // An SVG ellipse has no angle of its own, so the turn about the centre goes into the
    // transform.
    const transform = Matrix.create(turning(angle, this.center())).toString()
    return { tag: 'ellipse', attributes: { cx, cy, rx, ry, transform } }
  }

  // ----- cutting and offset -----

  /** The part clockwise from the first point to the second. */
  override getBreakCurves(pos1: Point, pos2: Point): DbEntity[] {
    // The picks may lie beside the curve, so they are first moved to their nearest points on it.
    const [from, to] = [pos1, pos2].map((pos) => this.toGeo().getNearest(pos).snapPos)
    // Equal points would describe an arc without extent, so there is no piece.
    if (samePoint(from, to)) return []
    const piece = ellipseArcBetween(this.attrs, from, to, true)
    return [this._drawing.createTempEntity(ObjectNameEnum.EllipseArc, { ...this.inheritedAttrs(), ...piece })]
  }

  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    if (points.length < 2) return undefined
    // When the first two points coincide, the preview shows the whole ellipse.
    if (samePoint(points[0], points[1])) return this._drawing.createPreviewEntity(this.typeName, this.copiedAttrs())
    const piece = trimmedEllipseArc(this.attrs, points)
    return this._drawing.createPreviewEntity(ObjectNameEnum.EllipseArc, { ...this.inheritedAttrs(), ...piece })
  }

  /** Outwards for a positive distance, or towards the point. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    const geo = this.toGeo()
    const moved = geo.getOffsetCurves(this.offsetDistance(d, point))
    // The geometry returns itself when it can't be offset, so identity is the sign that there is
    // no curve to create.
    if (moved === geo) return []
    const { cx, cy, rx, ry, angle } = moved
    return [this._drawing.createTempEntity(this.typeName, { cx, cy, rx, ry, angle })]
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    const { rx, ry } = this.attrs
    // Neither radius is bound to be the longer. With rx = 10 and ry = 20 the major row edits ry.
    const [long, short] = rx >= ry ? ['rx', 'ry'] : ['ry', 'rx']
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('cx', 'cy', 'noun.property.circleCenterCoordinates'),
        sizeItem(long, 'noun.property.longAxisRadius'),
        sizeItem(short, 'noun.property.shortAxisRadius'),
        lengthItem('area', 'word.area', { disabled: true }),
      ]),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    return key === 'area' ? this.getArea() : super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    // Zero, negative and non-numeric radii are dropped silently, so the ellipse keeps its last
    // valid size.
    if ((key === 'rx' || key === 'ry') && !(Number(value) > 0)) return
    super.setProperty(key, value)
  }
}

/**
 * Narrows by class, so an elliptical arc, which shares just the base class, doesn't pass.
 */
export const isDbEllipse = (object: unknown): object is DbEllipse => object instanceof DbEllipse
