import { DbEntity, type EntityAttrs } from '#database/core/objects/entity.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { mirroring, moving, scaling, turning } from './motions.ts'

/** An entity that is moved, turned, scaled and mirrored by one rule of its class. */
export abstract class DbMovable<A extends EntityAttrs = EntityAttrs> extends DbEntity<A> {
  /** What the transform changes of the record. Only `transformBy` is given transforms that distort. */
  protected abstract transformed(tf: MatrixRecord): Partial<A>

  override get standsByRecord(): boolean {
    return true
  }

  /** Thousands are moved at once, and nobody asks in what their records differ. */
  override afterAttrsChanged(previous: A, next: A): void {
    this.dropDerived(previous, next)
  }

  private place(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    this.replaceAttrs({ ...this.attrs, ...this.transformed(tf) }, skipChangedKeys)
  }
  override translate(offset: Point): void {
    this.place(moving(offset))
  }
  /** About the origin when no base point is given. */
  override rotate(angle: number, base?: Point): void {
    this.place(turning(angle, base))
  }
  override scale(basePoint: Point, factor: number): void {
    this.place(scaling(basePoint, factor))
  }
  override mirror(p1: Point, p2: Point): void {
    this.place(mirroring(p1, p2))
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    this.place(tf, skipChangedKeys)
  }
}
