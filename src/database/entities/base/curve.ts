import type { PrecisionLevel } from '#database/core/objects/enums.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { DbEntity, EntityAttrs, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import type { EntityDescription, GeoCurve, Perpendicular } from '#geometry/curve/curve.ts'
import { type EntityFilletResult, geoChamferResultToEntChamferResult } from '#geometry/fillet/entities.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { convexHull, pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, Point, Rect, SnapResult } from '#geometry/base/types.ts'
import { attachedModels, attachedRefs, sittingOn } from './attached.ts'
import { type ChamferItem, hasCorners, swapChamferIndexes } from './fillet.ts'
import { DbMovable } from './movable.ts'
import { listOf, type ParallelReference, snapToEach } from './snapResults.ts'

/** What the geometry of every curve can do beyond the common part. */
export interface CurveGeometry extends GeoCurve {
  getLength?(): number
  getArea?(): number
  /** Whether a positive offset goes to the side of the point. */
  getOffsetPlusOrMinus?(point: Point): boolean
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode?: boolean): Point[] | undefined
  getTrimResult(spans: any): EntityDescription[]
  getPerpendicularPointAndExtendLine?(point: Point): Perpendicular
}

/** The base of lines, arcs, polylines and all others that run along a path. */
export abstract class DbCurve<
  A extends EntityAttrs = EntityAttrs,
  G extends CurveGeometry = CurveGeometry,
> extends DbMovable<A> {
  static override readonly refs: readonly RefPath[] = attachedRefs

  protected abstract makeGeo(): G
  /** The points that draw the curve. */
  protected abstract drawnPoints(options: RenderOptions): Point[]
  abstract override getTessellationPoints(precision?: PrecisionLevel): Point[]

  /** Shared by everyone who asks: nobody may change it. */
  override toGeo(): G {
    return this.getCache<G>('geo') ?? (this.setCache('geo', this.makeGeo()) as G)
  }

  override calculateBbox(): Bbox {
    return this.toGeo().getBbox()
  }

  /** For areas that the curve bounds, which have to end where it is drawn. */
  getDrawnPoints(options: RenderOptions): Point[] {
    return this.drawnPoints(options)
  }

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const points = this.drawnPoints(options)
    return points.length > 1 ? renderer.drawPoints(points, this.getDrawStyle(style)) : renderer.drawSubGeometries([])
  }

  // ----- measures -----

  closed(): boolean {
    return false
  }
  getLength(): number {
    return this.toGeo().getLength?.() ?? 0
  }
  getArea(): number {
    return this.toGeo().getArea?.() ?? 0
  }
  isPtOnCurve(point: Point | undefined): boolean {
    return this.toGeo().isPtOn(point)
  }
  /** The annotations that sit on the curve and move with it. */
  override getPassiveModels(source?: string): DbEntity[] {
    return attachedModels(this, source)
  }
  override getMarks(): DbEntity[] {
    return sittingOn(this)
  }
  get attributeStyle(): EntityAttrs {
    return this.cloneStyleAttrs()
  }

  /** The convex outline that a turned selection window has to contain. */
  override polygonBorder(): Point[] {
    return this.getCache<Point[]>('border') ?? (this.setCache('border', this.makeBorder()) as Point[])
  }
  protected makeBorder(): Point[] {
    return convexHull(this.getTessellationPoints())
  }

  override getHatchGeo(_viewBox?: Bbox): GeoCurve[] {
    return [this.toGeo()]
  }

  // ----- hits -----

  override isIntersectedWith(rect: Rect): boolean {
    return this.toGeo().isIntersectedWith(rect)
  }

  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    const geo = this.toGeo()
    if (geo.intersectWith(polyline).length) return true
    const [inner] = geo.getEndPoints().length ? geo.getEndPoints() : this.getTessellationPoints()
    return inner !== undefined && pointInPolygon(inner, polyline.getEndPoints())
  }

  // ----- snapping -----

  /** Settled by the box alone, as it is for most curves on most pointer moves. */
  protected isFarFrom({ x, y }: Point, tol: number): boolean {
    const { minX, minY, maxX, maxY } = this.bbox()
    return x < minX - tol || x > maxX + tol || y < minY - tol || y > maxY + tol
  }

  override getNearest(pos: Point, tol: number, _options?: Record<string, unknown>): SnapResult | undefined {
    if (this.isFarFrom(pos, tol)) return undefined
    const { snapPos, minDist } = this.toGeo().getNearest(pos)
    return minDist <= tol ? { snapPos, minDist } : undefined
  }

  /** The centres that the center snap offers. */
  getSnapCenter(_pos: Point, _tol: number): Point[] {
    return []
  }
  getGeoCenter(_tol: number, _pos: Point): SnapResult[] {
    return []
  }
  getTangent(_startPos: Point, _pos: Point, _tol: number, _options?: Record<string, unknown>): OsnapPoint | undefined {
    return undefined
  }
  getParallelPoint(_pos: Point, _tol: number): ParallelReference | undefined {
    return undefined
  }

  /** A class offers the kinds for which it gives points. */
  override getOsnapPoints(
    mode: OsnapKind,
    pos: Point,
    tol: number,
    startPos?: Point,
    options?: Record<string, unknown>,
  ): OsnapPoint[] {
    switch (mode) {
      case OsnapEnum.end:
        return snapToEach(this.getEndPoints(), pos)
      case OsnapEnum.mid:
        return snapToEach(this.getMidPoints(), pos)
      case OsnapEnum.quadrant:
        return snapToEach(this.getQuadrantPoints(), pos)
      case OsnapEnum.center:
        return snapToEach(this.getSnapCenter(pos, tol), pos)
      case OsnapEnum.geoCenter:
        return this.getGeoCenter(tol, pos)
      case OsnapEnum.nearest:
        return listOf(this.getNearest(pos, tol))
      case OsnapEnum.perpendicular:
        return startPos ? listOf(this.getPerpendicular(startPos, pos, tol)) : []
      case OsnapEnum.tangentPoint:
        return startPos ? listOf(this.getTangent(startPos, pos, tol, options)) : []
      default:
        return []
    }
  }

  getPerpendicularPointAndExtendLine(point: Point): Perpendicular {
    const geo = this.toGeo()
    return geo.getPerpendicularPointAndExtendLine?.(point) ?? { point: geo.getNearest(point).snapPos }
  }

  // ----- stretching -----

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.pointsInside(rect, this.getGripPoints())
  }

  /** The points with their numbers in the list. */
  protected pointsInside(rect: Rect | undefined, points: readonly Point[]): SelectPoint[] {
    return points.flatMap(({ x, y }, index) =>
      !rect || GeoPoint.isPointInRect({ x, y }, rect) ? [{ index, point: { x, y } }] : [],
    )
  }

  // ----- copies and pieces -----

  /** The record without identifiers, for an entity of the same class. */
  protected copiedAttrs(): A {
    const { id: _id, cid: _cid, ...rest } = this.attrs
    return rest as unknown as A
  }

  /** What an entity of another class takes over. */
  protected inheritedAttrs(): EntityAttrs {
    const { parent_id } = this.attrs
    return parent_id === undefined ? this.cloneStyleAttrs() : { ...this.cloneStyleAttrs(), parent_id }
  }

  protected copyWith(changes: Partial<A>): this {
    const copy = this.clone()
    copy.replaceAttrs({ ...copy.attrs, ...changes })
    return copy
  }

  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] | undefined {
    return this.toGeo().getTrimTwoPoints(pos, intersections, quickMode)
  }

  /** The records of what remains without the pieces between the given pairs of points. */
  override getTrimResult(spans: (Point | Point[])[], _quickMode?: boolean, _trimPts?: Point[]): EntityDescription[] {
    const style = this.inheritedAttrs()
    return this.toGeo()
      .getTrimResult(spans)
      .map(({ type, attrs }) => ({ type, attrs: { ...style, ...attrs } }))
  }

  /** Without the part between the two points, which may be picked beside the curve. */
  override getBreakCurves(pos1: Point, pos2: Point): DbEntity[] {
    const geo = this.toGeo()
    const span = [pos1, pos2].map((pos) => geo.getNearest(pos).snapPos)
    return this.getTrimResult([span]).map(({ type, attrs }) => this._drawing.createTempEntity(type, attrs))
  }

  /** Signed, or towards the side of a point. */
  protected offsetDistance(distance: number, point?: Point): number {
    if (!point) return distance
    return this.toGeo().getOffsetPlusOrMinus?.(point) ? Math.abs(distance) : -Math.abs(distance)
  }

  // ----- fillet and chamfer -----

  getCurveChamferResult(
    curve: DbCurve,
    firstPos: Point,
    secondPos: Point,
    radius: number,
    options?: Record<string, unknown>,
    viewBbox?: Bbox,
  ): EntityFilletResult {
    if (hasCorners(curve)) {
      return swapChamferIndexes(curve.getCurveChamferResult(this, secondPos, firstPos, radius, options, viewBbox))
    }
    const result = this.toGeo().getCurveChamferResult(curve.toGeo(), firstPos, secondPos, radius, options, viewBbox)
    return geoChamferResultToEntChamferResult(result)
  }

  getChamferPreviewEntity(): ChamferItem[] {
    return [{ entity: this }]
  }
}

export const isDbCurve = (object: unknown): object is DbCurve => object instanceof DbCurve
