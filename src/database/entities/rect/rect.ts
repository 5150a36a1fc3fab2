/*
 * Keeps a rectangle as a corner, a size and an angle, and derives its outline from these. The
 * corner order is what the rest hangs on: grips, stretching, side numbers and exploding all count
 * from the first corner, some counter-clockwise and some clockwise. Edits compute new values with
 * the helpers of edit.ts and then replace the attributes. Where a result can't be a rectangle, the
 * methods hand back another entity or leave this one unchanged.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs, ExplodedPart, SelectPoint } from '#database/core/objects/entity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { GeoBbox } from '#geometry/base/bbox.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { Bbox, MatrixRecord, Point, Rect, SnapResult } from '#geometry/base/types.ts'
import { add, midPoint, sub, transform } from '#geometry/base/vec.ts'
import { similarityOf } from '../base/motions.ts'
import { DbBasePolyline, nearestOnRun, type OutlineSnap } from '../base/outline.ts'
import { lengthItem, pointItems, shapeGroup, sizeItem } from '../base/propertyRows.ts'
import { snapTo } from '../base/snapResults.ts'
import { dragRectGrip, offsetRect, placedRect, transformedRect } from './edit.ts'

export interface RectAttrs extends EntityAttrs, Rect {}

/** A rectangle, turned about its first corner, the top left one of the unturned rectangle. */
export class DbRect extends DbBasePolyline<RectAttrs, GeoBbox> {
  static override readonly typeName: string = ObjectNameEnum.Rect
  static override readonly drawingAttributeName: string = 'rects'

  protected makeGeo(): GeoBbox {
    // The stored y is the top, so the lower bound is y - height: x 0, y 10, width 20 and height 10
    // give the bounds 0, 0, 20, 10.
    const { x, y, width, height, angle } = this.attrs
    return new GeoBbox(x, y - height, x + width, y, angle)
  }

  /** Counter-clockwise, or with the flag clockwise. */
  getCapturePoints(isSweep = false): Point[] {
    // The first corner stays first in both directions. From (0, 10) it goes on to (0, 0), (20, 0),
    // (20, 10), or reversed to (20, 10), (20, 0), (0, 0).
    const [first, ...others] = rectCorners(this.attrs)
    return [first, ...(isSweep ? others.reverse() : others)]
  }
  override getEndPoints(): Point[] {
    return this.getCapturePoints()
  }
  /**
   * The middle of a diagonal is the centre at any angle.
   */
  override center(): Point {
    const [first, , opposite] = this.getEndPoints()
    return midPoint(first, opposite)
  }
  /**
   * Uses the turned corners, so the box encloses the rectangle as it stands.
   */
  override calculateBbox(): Bbox {
    return getBboxFromPoints(this.getEndPoints())
  }

  // ----- transformations -----

  protected transformed(tf: MatrixRecord): Rect {
    return transformedRect(this.attrs, tf)
  }

  /** Scaled unevenly a turned rectangle is none any more: a polygon takes its place. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    const corners = this.getEndPoints().map((p) => transform(p, tf))
    // Corners 1 and 3 are the neighbours of corner 0, so a and b are the two sides that meet
    // there.
    const [a, b] = [sub(corners[1], corners[0]), sub(corners[3], corners[0])]
    // Compares the cosine between the sides with 1e-6, multiplied out so that a side of length 0
    // needs no division. A rectangle at 45 degrees stretched to double width has a cosine of 0.6
    // and fails.
    const isSquare = Math.abs(a.x * b.x + a.y * b.y) <= 1e-6 * Math.hypot(a.x, a.y) * Math.hypot(b.x, b.y)
    if (isSquare || similarityOf(tf)) return super.transformBy(tf, skipChangedKeys)
    // This rectangle keeps its attributes; the caller receives the polygon that replaces it.
    return this._drawing.createNormalEntity(ObjectNameEnum.Polygon, { ...this.inheritedAttrs(), points: corners })
  }

  transformByWithoutResize(tf: MatrixRecord): void {
    this.replaceAttrs({ ...this.attrs, ...placedRect(this.attrs, tf) })
  }

  // ----- snapping -----

  protected override nearest(pos: Point): OutlineSnap | undefined {
    // Clockwise order makes side 0 the top of an unturned rectangle. The first corner is appended
    // so that the last side is searched too.
    const corners = this.getCapturePoints(true)
    return nearestOnRun(corners, [...corners, corners[0]], pos)
  }

  /** Only while the pointer is inside. */
  override getGeoCenter(_tol: number, pos: Point): SnapResult[] {
    // The tolerance is ignored, so the centre can be offered from far away within a large
    // rectangle.
    return pointInPolygon(pos, this.getEndPoints()) ? [{ ...snapTo(this.center(), pos), minIndex: 0 }] : []
  }

  override isPointOutside(pos: Point): boolean {
    return !pointInPolygon(pos, this.getEndPoints())
  }

  // ----- grips and stretching -----

  /** The centre, then by turns a corner and the middle of the side that follows. */
  override getGripPoints(): Point[] {
    // The middle at index i has to belong to the side after corner i. Corners thus get the grips
    // 1, 3, 5, 7 and sides 2, 4, 6, 8, the numbering dragRectGrip relies on.
    const middles = this.getMidPoints()
    return [this.center(), ...this.getEndPoints().flatMap((corner, i) => [corner, middles[i]])]
  }

  /**
   * New values are computed from originEntity and written here. With an unchanged original,
   * repeated calls during a drag don't add up.
   */
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbRect
    if (index === 0) {
      const offset = sub(newPos, origin.center())
      this.replaceAttrs({ ...this.attrs, ...add(origin.attrs, offset) })
      return
    }
    const dragged = dragRectGrip(origin.attrs, index, newPos)
    // A drag that leaves no width or height gives undefined, and the last valid shape stays.
    if (dragged) this.replaceAttrs({ ...this.attrs, ...dragged })
  }

  /** The corners, numbered like their grips. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    // Corner i has grip 2 * i + 1, since the even numbers belong to the sides: corner 2 is grip 5.
    return this.pointsInside(rect, this.getEndPoints()).map(({ index, point }) => ({ index: 2 * index + 1, point }))
  }

  /** All corners move it, two move the side between them, one is dragged. */
  override updateStretchModel(
    points: readonly { index: number }[],
    offset: Point,
    originEntity: DbEntity = this,
  ): void {
    const origin = originEntity as DbRect
    // Filtering the fixed list puts the grips in ascending order and drops duplicates, which the
    // subtraction below depends on.
    const corners = [1, 3, 5, 7].filter((grip) => points.some(({ index }) => index === grip))
    if (corners.length === 4) {
      this.replaceAttrs({ ...this.attrs, ...add(origin.attrs, offset) })
      return
    }
    const [first, second] = corners
    if (first === undefined) return
    // Neighbouring corners are 2 apart with their side between them: 5 and 7 give 6. Corners 1 and
    // 7 share the closing side, 8.
    const grip = second === undefined ? first : second - first === 2 ? first + 1 : 8
    this.moveGripPointsAt(grip, add(origin.getGripPoints()[grip], offset), undefined, origin)
  }

  // ----- pieces and offset -----

  /** Clockwise. */
  override explode(): ExplodedPart[] {
    const corners = this.getCapturePoints(true)
    return this.linesAlong([...corners, corners[0]])
  }

  /** Outwards for a positive distance, or towards the point; the rectangle itself when nothing would be left. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    // With a point the sign of d no longer counts: 2 or -2 becomes -2 for a point inside, 2 for
    // one outside.
    const signed = point ? Math.abs(d) * (this.isPointOutside(point) ? 1 : -1) : d
    const moved = offsetRect(this.attrs, signed)
    return [moved ? this._drawing.createTempEntity(this.typeName, moved) : this]
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty(),
      shapeGroup([
        sizeItem('width', 'noun.width.default', { intlParams: { upper: true }, reload: true }),
        sizeItem('height', 'noun.height.default', { intlParams: { upper: true }, reload: true }),
        ...pointItems('x', 'y', 'noun.property.positionPointCoordinates', { reload: true }),
        lengthItem('area', 'word.area', { disabled: true }),
        lengthItem('length', 'noun.length.default', { intlParams: { upper: true }, disabled: true }),
      ]),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    // Area and length are no attributes; they are worked out from the geometry when asked for.
    if (key === 'area') return this.getArea()
    return key === 'length' ? this.getLength() : super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    // The negated comparison also turns away text that is no number, because NaN > 0 is false.
    // Such input is ignored without an error.
    if ((key === 'width' || key === 'height') && !(Number(value) > 0)) return
    super.setProperty(key, value)
  }
}

export const isDbRect = (object: unknown): object is DbRect => object instanceof DbRect
