/*
 * Answers questions about an entity by asking smaller entities built from its record. entities()
 * has makePieces() build them at the first request and keeps them in the cache; drawing, bounds,
 * hit tests, snapping and search then go over that one list and join the results. Movements take
 * another way: each is turned into a matrix for transformBy(), which changes the children and the
 * record instead of the pieces. A piece altered by hand is therefore lost when the list is built
 * anew.
 */
import type { DbEntity, IntersectOptions, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { OsnapKind } from '#database/core/objects/enums.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { mergeExtents } from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { convexHull } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, MatrixRecord, Point, Rect, SnapResult } from '#geometry/base/types.ts'
import { freedEntities } from '../block/copies.ts'
import { meetsRect, meetsThrough } from '../block/hits.ts'
import { DbWithChildren, type WithChildrenAttrs } from '../block/withChildren.ts'
import { mirroring, moving, scaling, turning } from '../base/motions.ts'
import { type PointPaths, transformedPoints } from '../base/drawnPoints.ts'
import { leastOf } from '../base/snapResults.ts'
import { DbBaseText, type TextSearchResult } from '../text/baseText.ts'

/**
 * The method is optional because lines and other pieces without text stand in the same list; the
 * search passes over them.
 */
type Searched = DbEntity & { getTextsBySearch?(text: string): TextSearchResult[] }

/** An entity that shows lines and texts, made from its record when somebody asks and never stored. */
export abstract class DbWithPieces<A extends WithChildrenAttrs = WithChildrenAttrs> extends DbWithChildren<A> {
  /** The in-place editor shows the texts meanwhile. */
  declare hideInternalText?: boolean

  /** Attributes that are points of the drawing, such as "points[]"; movements write them. */
  static readonly points: PointPaths = []

  /**
   * Called by entities() whenever the cache holds no list. An empty array counts as a list, so an
   * entity without pieces isn't asked again each time.
   */
  protected abstract makePieces(): DbEntity[]

  entities(): DbEntity[] {
    const known = this.getCache<DbEntity[]>('entities')
    if (known) return known
    const made = this.makePieces()
    const style = this.getRenderStyle()
    for (const entity of made) entity.setParentStyle(style)
    return this.setCache('entities', made) as DbEntity[]
  }
  override explodeModel(): DbEntity[] {
    return freedEntities(this.entities(), this)
  }

  /**
   * The style is handed on again at each drawing, since cached pieces still carry the one from
   * when they were built. Pieces that are switched off give no geometry.
   */
  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const parentStyle = this.getRenderStyle()
    const geometries = this.entities().flatMap((entity) => {
      if (this.hideInternalText && entity instanceof DbBaseText) return []
      entity.setParentStyle(parentStyle)
      entity.setTempDisplay(undefined)
      return entity.display ? [entity.draw(renderer, options, style)] : []
    })
    return renderer.drawSubGeometries(geometries)
  }

  override calculateBbox(): Bbox {
    return mergeExtents(this.entities().map((entity) => entity.bbox()))
  }
  /**
   * The hull of all pieces together, so the gaps between lines and text belong to it. It has a
   * cache entry of its own beside the pieces.
   */
  override polygonBorder(): Point[] {
    const known = this.getCache<Point[]>('border')
    return known ?? (this.setCache('border', convexHull(this.entities().flatMap((e) => e.polygonBorder()))) as Point[])
  }
  override isIntersectedWith(rect: Rect): boolean {
    return this.entities().some((entity) => meetsRect(entity, rect))
  }
  /** Under the matrix of a block that stretches its content: pieces can follow it that the whole can't. */
  isSeenIn(rect: Rect, tf: MatrixRecord): boolean {
    return this.entities().some((entity) => entity.display && meetsThrough(entity, tf, rect))
  }
  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    return this.entities().some((entity) => entity.isIntersectedWithPolyline(polyline))
  }
  /**
   * Points are gathered piece by piece and not compared, so a place where two pieces meet the
   * other entity can come twice.
   */
  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    return this.entities().flatMap((entity) => entity.intersectWith(other, options))
  }
  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number, startPos?: Point): OsnapPoint[] {
    return this.entities().flatMap((entity) => {
      const found = entity.getOsnapPoints(mode, pos, tol, startPos)
      return found[0] ? found : []
    })
  }
  override getNearest(pos: Point, tol: number): SnapResult | undefined {
    return leastOf(
      this.entities().flatMap((entity) => entity.getNearest(pos, tol) ?? []),
      ({ minDist }) => minDist,
    )
  }
  /**
   * The index is that of the grip among all grips, not among those found: if only the third of
   * three lies in the rectangle, the result holds one point with index 2.
   */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.getGripPoints().flatMap(({ x, y }, index) =>
      !rect || GeoPoint.isPointInRect({ x, y }, rect) ? [{ index, point: { x, y } }] : [],
    )
  }

  // ----- moves, which `transformBy` carries out -----

  private get pointPaths(): PointPaths {
    // Read through the constructor, so that the list of the subclass counts and not the empty one
    // declared here.
    return (this.constructor as typeof DbWithPieces).points
  }
  /**
   * Owned children and the entity's own points must go through the same matrix, or the texts would
   * part from the lines that are built from those points.
   */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    this.eachChild((child) => child.transformBy(tf, skipChangedKeys))
    this.replaceAttrs(transformedPoints(this.attrs, this.pointPaths, tf), skipChangedKeys)
  }

  /**
   * This and the next three only build a matrix, so a subclass that overrides transformBy()
   * changes all four movements at once.
   */
  override translate(offset: Point): void {
    this.transformBy(moving(offset))
  }
  override rotate(angle: number, base?: Point): void {
    this.transformBy(turning(angle, base))
  }
  override scale(basePoint: Point, factor: number): void {
    this.transformBy(scaling(basePoint, factor))
  }
  override mirror(p1: Point, p2: Point): this {
    this.transformBy(mirroring(p1, p2))
    return this
  }

  /**
   * Pieces are not stored and can't be looked up by their own names, so each hit names this entity
   * as both object and text, and is marked as not editable.
   */
  getTextsBySearch(searchText: string): TextSearchResult[] {
    return (this.entities() as Searched[])
      .flatMap((piece) => piece.getTextsBySearch?.(searchText) ?? [])
      .map((hit) => ({ ...hit, canEdit: false, objectId: this.selId, textId: this.selId }))
  }

  override get isLettering(): boolean {
    return true
  }
  /** Hatches keep off the texts, as they do from others. */
  override getHatchGeo(): GeoCurve[] {
    // Only pieces that count as lettering are asked; the others leave the hatch as it is.
    return this.entities().flatMap((entity) => (entity.isLettering ? entity.getHatchGeo() : []))
  }
}
