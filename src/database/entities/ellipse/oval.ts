/*
 * Holds the snapping, drawing and inside test common to ellipses and elliptical arcs. A subclass
 * supplies its underlying ellipse and centre, and a geometry that can list tangent points,
 * perpendicular feet and tessellation points. Both snaps first require the pointer to be near the
 * curve, then choose among the candidates the one nearest to the pointer.
 */
import type { EntityAttrs, OsnapPoint } from '#database/core/objects/entity.ts'
import type { RenderOptions } from '#database/core/objects/renderer.ts'
import { isOutsideEllipse } from '#geometry/ellipse/ellipseMath.ts'
import type { EllipseRecord, Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { type CurveGeometry, DbCurve } from '../base/curve.ts'
import { piecesOfTurn } from '../base/precision.ts'
import { nearestOf } from '../base/snapResults.ts'

interface OvalGeometry extends CurveGeometry {
  getTangentPoints(from: Point): Point[]
  getPerpendicularPoints(from: Point): Point[]
  getTessellationPoints(pieces: number): Point[]
}

/** What ellipses and their arcs share. */
export abstract class DbOval<A extends EntityAttrs, G extends OvalGeometry> extends DbCurve<A, G> {
  protected abstract get ellipse(): EllipseRecord
  abstract override center(): Point

  protected drawnPoints(options: RenderOptions): Point[] {
    const { rx, ry } = this.ellipse
    // The larger radius sets the number of pieces, so the long axis decides how fine the outline
    // is.
    return this.makeGeo().getTessellationPoints(piecesOfTurn(Math.max(rx, ry), options))
  }

  override getSnapCenter(): Point[] {
    return [this.center()]
  }

  override getTangent(startPos: Point, pos: Point, tol: number): OsnapPoint | undefined {
    const nearest = this.getNearest(pos, tol)
    const snapPos = nearest && nearestOf(this.toGeo().getTangentPoints(startPos), pos)
    if (!snapPos) return undefined
    const away = distance(snapPos, pos)
    // A touching point beyond the tolerance is still offered, unlike a perpendicular foot. Then
    // `minDist` is the pointer's distance to the curve and `length` the one to the point.
    return away <= tol ? { snapPos, minDist: away } : { snapPos, minDist: nearest.minDist, length: away }
  }

  override getPerpendicular(startPos: Point, pos: Point, tol: number): OsnapPoint | undefined {
    if (!this.getNearest(pos, tol)) return undefined
    const snapPos = nearestOf(this.toGeo().getPerpendicularPoints(startPos), pos)
    const length = snapPos ? distance(snapPos, pos) : Infinity
    // Being near the curve isn't enough; the foot itself has to lie within the tolerance.
    return snapPos && length <= tol ? { snapPos, length } : undefined
  }

  /** Of the whole ellipse; on it counts as outside. */
  override isPointOutside(pos: Point): boolean {
    return isOutsideEllipse(this.ellipse, pos)
  }
}
