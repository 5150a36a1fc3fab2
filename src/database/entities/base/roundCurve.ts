/*
 * Answers snap queries for circular curves by handing the subclass's `round`, a circle with an
 * optional arc range, to the shared functions of round.ts.
 */
import type { EntityAttrs, OsnapPoint } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { type CurveGeometry, DbCurve } from './curve.ts'
import { normalSnap, preciseTangent, quadrantPoints, type Round, tangentNearest, tangentSnap } from './round.ts'

/** What circles and arcs share. */
export abstract class DbRoundCurve<A extends EntityAttrs, G extends CurveGeometry> extends DbCurve<A, G> {
  protected abstract get round(): Round
  abstract override center(): Point

  override getQuadrantPoints(): Point[] {
    return quadrantPoints(this.round)
  }
  override getSnapCenter(): Point[] {
    return [this.center()]
  }

  override getTangent(startPos: Point, pos: Point, tol: number, options?: Record<string, unknown>) {
    // A tangent is offered only when getNearest finds the curve under the pointer. preciseTangent
    // then swaps it for the common tangent if modelA and modelB are both circles or arcs.
    const nearest = this.getNearest(pos, tol)
    const found = nearest && tangentSnap(this.round, startPos, pos, tol, nearest.minDist, options)
    return found && preciseTangent(options?.modelA, options?.modelB, found, pos)
  }

  getTangentNearest(from: Point, pos: Point): OsnapPoint | undefined {
    return tangentNearest(this.round, from, pos)
  }

  override getPerpendicular(startPos: Point, pos: Point, tol: number): OsnapPoint | undefined {
    // Unlike a tangent, a foot within `tol` of the pointer counts even when getNearest finds
    // nothing.
    return normalSnap(this.round, startPos, pos, tol, this.getNearest(pos, tol)?.snapPos)
  }

  /** Of the whole circle. */
  override isPointOutside(pos: Point): boolean {
    return distance(this.center(), pos) > this.round.circle.radius
  }
}
