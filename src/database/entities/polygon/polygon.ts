/*
 * Holds a closed figure as a list of points and derives its geometry, grips, offsets and palette
 * values from it. getEndPoints leaves out a repeated closing point, and vertices are counted on
 * the list it returns. Grips alternate between vertices and side middles, so the vertex with index
 * i has grip 2 * i. Dragging, selecting, stretching and editing coordinates in the palette all
 * rely on that numbering, so it has to change in all of them or in none.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { IconEnum } from '#database/core/objects/enums.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { getPolygonGeoCenter, pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, MatrixRecord, Point, Rect, SnapResult } from '#geometry/base/types.ts'
import { add, midPoint, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { DbBasePolyline } from '../base/outline.ts'
import { lengthItem, pointItems, shapeGroup } from '../base/propertyRows.ts'
import type { DbPolyline } from '../polyline/polyline.ts'
import { snapTo } from '../base/snapResults.ts'

export interface PolygonAttrs extends EntityAttrs {
  /** The last point may repeat the first. */
  points: Point[]
}

/**
 * Palette key for the choice of a vertex. It is no attribute, so getPropertyByKey and setProperty
 * handle it themselves.
 */
const VERTEX_KEY = 'topPointNumber'

/** A closed figure of straight sides. */
export class DbPolygon extends DbBasePolyline<PolygonAttrs, GeoPolyline> {
  static override readonly typeName: string = ObjectNameEnum.Polygon
  static override readonly drawingAttributeName: string = 'polygons'

  /** The vertex, counted from 1, that the palette shows. */
  declare private shownVertex?: number

  protected makeGeo(): GeoPolyline {
    const { points } = this.attrs
    // An entity without a geometry meets nothing; one with half a geometry is a fault of whoever made it.
    if (!points) return undefined as never
    // Two points are enough to pass; an empty list or a single point throws.
    if (points.length < 2) throw new Error(`polygon point less than 2. ${JSON.stringify(points)}`)
    return new GeoPolyline(this.toPolylineItem())
  }

  override getEndPoints(): Point[] {
    const { points = [] } = this.attrs
    // The length test keeps a single point, which would otherwise match itself and be removed.
    const isRepeated = points.length > 1 && samePoint(points[0], points[points.length - 1])
    // Without a repeat this is the stored array itself, not a copy, so a caller that wants to
    // change it has to copy it first, as moveGripPointsAt does.
    return isRepeated ? points.slice(0, -1) : points
  }
  override center(): Point {
    return getPolygonGeoCenter(this.getEndPoints())
  }
  override calculateBbox(): Bbox {
    const points = this.getEndPoints()
    return points.length ? getBboxFromPoints(points) : super.calculateBbox()
  }

  private withPoints(points: Point[]): void {
    this.replaceAttrs({ ...this.attrs, points })
  }
  protected transformed(tf: MatrixRecord): Partial<PolygonAttrs> {
    // Maps the list without the closing repeat, so the points returned do not contain it either.
    return { points: this.getEndPoints().map((p) => transform(p, tf)) }
  }

  override getGeoCenter(_tol: number, pos: Point): SnapResult[] {
    // The centre is offered at any distance; the tolerance is not used.
    return [snapTo(this.center(), pos)]
  }
  override isPointOutside(pos: Point): boolean {
    return !pointInPolygon(pos, this.getEndPoints())
  }

  // ----- grips and stretching -----

  /** By turns a vertex and the middle of the side that follows. */
  override getGripPoints(): GripPoint[] {
    // Relies on a run that ends where it starts, so that the closing side gets its middle too. A
    // square has five points in the run and eight grips: 0, 2, 4 and 6 are vertices, 1, 3, 5 and 7
    // middles.
    const run = this.getTessellationPoints()
    return run.slice(1).flatMap((next, i) => {
      const { x, y } = run[i]
      return [
        { x, y },
        { ...midPoint(run[i], next), type: IconEnum.vertexCenter, rotate: GeoPoint.angle(run[i], next) },
      ]
    })
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Points and grips are read from the origin entity. When a drag passes the shape from its
    // start, repeated calls do not add up their offsets.
    const origin = originEntity as DbPolygon
    const points = [...origin.getEndPoints()]
    const grips = origin.getGripPoints()
    // Handles each index that getSameGripPointIndices returns for this grip, not just the one
    // passed in.
    for (const grip of origin.getSameGripPointIndices(index)) {
      const vertex = Math.floor(grip / 2)
      // An even grip puts its vertex at the new position, an odd one shifts both ends of its side.
      // In a square, grip 7 gives vertex 3 and, by the remainder, (3 + 1) % 4 = 0, the ends of the
      // closing side.
      if (grip % 2 === 0) points[vertex] = { x: newPos.x, y: newPos.y }
      else {
        // Measured from the old middle of the side, so both ends move by the same amount and the
        // side keeps its length and direction.
        const offset = sub(newPos, grips[grip])
        for (const i of [vertex, (vertex + 1) % points.length]) points[i] = add(points[i], offset)
      }
    }
    this.withPoints(points)
  }

  /** The vertices, numbered like their grips. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    // The vertex with index 2 is reported as 4, which updateStretchModel halves again.
    return this.pointsInside(rect, this.getEndPoints()).map(({ index, point }) => ({ index: 2 * index, point }))
  }

  override updateStretchModel(
    points: readonly { index: number }[],
    offset: Point,
    originEntity: DbEntity = this,
  ): void {
    // The index of a side middle is odd and gives a fraction such as 1.5, which matches no vertex
    // and so moves nothing.
    const picked = new Set(points.map(({ index }) => index / 2))
    // The offset counts from the origin entity's points, not from those already stretched.
    this.withPoints(originEntity.getEndPoints().map((p, i) => (picked.has(i) ? add(p, offset) : p)))
  }

  /** Polygons where the offset has straight sides only. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    return (this.toPolyline().getOffsetCurves(d, point) as DbPolyline[]).map((offset) => {
      // An open offset, or one with a segment that is not a line, stays a polyline, because a
      // polygon stores nothing but corner points.
      const isStraight = offset.closed() && offset.attrs.dataArray.every(({ type }) => type === 'line')
      // The start points are enough: in a closed run each segment ends where the next one starts.
      const points = offset.attrs.dataArray.map(({ startPoint }) => startPoint)
      return isStraight ? this._drawing.createTempEntity(this.typeName, { points }) : offset
    })
  }

  // ----- properties -----

  private get propertyCurrentTopPoint(): number {
    // Limited on reading, because the number of points may have changed since the choice: 5 in a
    // triangle gives 3. Without points the result is 0.
    return Math.min(this.shownVertex ?? 1, this.getEndPoints().length)
  }

  override getProperty(): PropertyGroup[] {
    // Values and labels count from 1, like the shown vertex.
    const options = this.getEndPoints().map((_, i) => ({ value: i + 1, labelIntlId: String(i + 1) }))
    // Area and length follow from the points, so the palette shows them without letting them be
    // edited.
    const derived = { disabled: true }
    return [
      ...super.getProperty(),
      shapeGroup([
        {
          name: VERTEX_KEY,
          intlId: 'noun.property.currentTopPoint',
          kind: 'select',
          options,
          reload: true,
          nonCommit: true,
        },
        ...pointItems('x', 'y', 'noun.property.topPointCoordinates', { kind: 'number' }),
        lengthItem('area', 'word.area', derived),
        lengthItem('length', 'noun.length.default', { intlParams: { upper: true }, ...derived }),
      ]),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    if (key === VERTEX_KEY) return this.propertyCurrentTopPoint
    if (key === 'length') return this.getLength()
    if (key === 'area') return this.getArea()
    // Goes from counting by 1 to an index from 0. Without points the index is -1 and the answer
    // undefined.
    if (key === 'x' || key === 'y') return this.getEndPoints()[this.propertyCurrentTopPoint - 1]?.[key]
    return super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    const vertex = this.propertyCurrentTopPoint - 1
    // NaN, 0 and negative numbers become 1; the upper limit is applied when the value is read. No
    // attribute of the polygon changes.
    if (key === VERTEX_KEY) this.shownVertex = Math.max(1, Math.round(Number(value)) || 1)
    else if (key === 'x' || key === 'y') {
      // The other coordinate is kept from the vertex. Without a vertex it is missing, the sum
      // below is NaN and nothing moves, just as for input that is no number.
      const pos = { ...this.getEndPoints()[vertex], [key]: Number(value) }
      // Twice the vertex index is its grip, so an edit in the palette has the same effect as
      // dragging that grip.
      if (Number.isFinite(pos.x + pos.y)) this.moveGripPointsAt(2 * vertex, pos)
    } else super.setProperty(key, value)
  }
}

export const isDbPolygon = (object: unknown): object is DbPolygon => object instanceof DbPolygon
