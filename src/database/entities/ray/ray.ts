/*
 * Models a ray as a base point and a unit direction, from which makeGeo builds the geometry that
 * measuring and offsetting work on. With the base point as its one end, extending moves that point
 * backwards and trimming previews a ray that begins elsewhere, while the direction stays. Edits
 * change the entity in place, whereas previews and offsets come back as new entities from the
 * drawing.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, EXTEND_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { GeoRay } from '#geometry/line/ray.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type IntersectionCache, pointsToReach } from '../base/extend.ts'
import { lineRecord } from '../line/edit.ts'
import { DbUnboundedLine, GRIP_DISTANCE } from '../base/unbounded.ts'

/** A line without end from its base point on. */
export class DbRay extends DbUnboundedLine<GeoRay> {
  static override readonly typeName: string = ObjectNameEnum.Ray
  static override readonly drawingAttributeName: string = 'rays'

  protected makeGeo(): GeoRay {
    return new GeoRay(this.attrs.basePoint, this.attrs.unitDir)
  }

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    return renderer.drawRay(...this.drawnLine(options, style))
  }

  override getEndPoints(): Point[] {
    return [this.attrs.basePoint]
  }

  /**
   * The order is a contract with moveGripPointsAt: 0 is the base point, 1 a place on the ray that
   * stands in for the end it lacks.
   */
  override getGripPoints(): Point[] {
    return [this.attrs.basePoint, this.pointAt(GRIP_DISTANCE)]
  }

  /**
   * Grip 0 goes to moveBase and grip 1 to pointTo; another index changes nothing.
   */
  override moveGripPointsAt(index: number, newPos: Point): void {
    if (index === 0) this.moveBase(newPos)
    if (index === 1) this.pointTo(newPos)
  }

  /**
   * The parameter is the factor of unitDir that leads from the base point to the point. With base
   * (0, 0) and direction (0.6, 0.8) the point (3, 4) gives 3 / 0.6 = 5.
   */
  override getParamAtPoint(point: Point | undefined): number | undefined {
    if (!point || !this.isPtOnCurve(point)) return undefined
    const { basePoint, unitDir } = this.attrs
    if (samePoint(point, basePoint)) return 0
    const dx = point.x - basePoint.x
    // A vertical ray has no x to divide by, so y takes over: direction (0, 1) and point (0, 5)
    // give 5 / 1 = 5.
    return Math.abs(dx) < DEFAULT_TOL ? (point.y - basePoint.y) / unitDir.y : dx / unitDir.x
  }

  /**
   * Negative parameters would lie behind the base point, where there is no ray.
   */
  override getPointAtParam(param: number): Point | undefined {
    return param >= 0 ? this.pointAt(param) : undefined
  }

  /** Backwards to the first boundary: the new base point, then the old one. */
  override getExtendTwoPoints(
    [pick]: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    // The pick has to lie on the ray within EXTEND_TOL; otherwise there is nothing to extend.
    if (!this.toGeo().isPtOn(pick, { tol: EXTEND_TOL })) return []
    const [reached] = pointsToReach(this, models, cache, extend)
    return reached ? [{ x: reached.x, y: reached.y }, this.attrs.basePoint] : []
  }

  /**
   * Expects the first point of getExtendTwoPoints. Without one, as after an empty result, the ray
   * is returned as it was.
   */
  override getExtendCurve([reached]: Point[]): DbEntity {
    if (reached) this.moveBase(reached)
    return this
  }

  /** What a trim takes away: everything from one point on, or the stretch between two. */
  override createTrimPreviewEntity([from, to]: Point[]): DbEntity | undefined {
    if (!from) return undefined
    if (to)
      return this._drawing.createPreviewEntity(ObjectNameEnum.Line, {
        ...this.inheritedAttrs(),
        ...lineRecord(from, to),
      })
    // With one point the rest of the ray is taken away, so the preview is a ray too. The new base
    // point follows the copied attributes in the spread and so replaces the old one.
    const basePoint = { x: from.x, y: from.y }
    return this._drawing.createPreviewEntity(this.typeName, { ...this.copiedAttrs(), basePoint })
  }

  /** To the left for a positive distance, or towards the point. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    const { basePoint, unitDir } = this.toGeo().getOffsetCurves(this.offsetDistance(d, point))
    return [this._drawing.createTempEntity(this.typeName, { basePoint, unitDir })]
  }
}

export const isDbRay = (object: unknown): object is DbRay => object instanceof DbRay
