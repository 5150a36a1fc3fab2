import { type IntersectOptions, isExtended } from '../curve/curve.ts'
import { PieceCurve } from '../curve/meetingCurve.ts'
import { direction, mirrorInLine } from './lineMath.ts'
import type { Bbox, MatrixRecord, Point, RayRecord } from '../base/types.ts'
import { along, cross, leftNormal, rotateVector, sub, transform, unit } from '../base/vec.ts'

/** What rays and construction lines have in common. Their boxes are nominal and never hold the whole curve. */
export abstract class UnboundedLine extends PieceCurve implements RayRecord {
  basePoint: Point
  unitDir: Point

  constructor(basePoint: Point, towards: Point) {
    super()
    this.basePoint = { x: basePoint.x, y: basePoint.y }
    this.unitDir = direction({ x: 0, y: 0 }, towards)
  }

  /** It has no end. */
  protected override get reach() {
    return undefined
  }

  /** In place, or on a copy. */
  static transformBy<T extends RayRecord>(record: T, tf: MatrixRecord, cloned = false): T {
    const target = cloned ? { ...record, unitDir: { ...record.unitDir } } : record
    place(target, transform(record.basePoint, tf), transform(record.unitDir, { ...tf, tx: 0, ty: 0 }))
    return target
  }

  /** In place, about the origin. */
  static rotate(record: RayRecord, angle: number): void {
    place(record, rotateVector(record.basePoint, angle), rotateVector(record.unitDir, angle))
  }

  /** In place. */
  static mirror(record: RayRecord, p1: Point, p2: Point): void {
    place(record, mirrorInLine(p1, p2, record.basePoint), mirrorInLine({ x: 0, y: 0 }, sub(p2, p1), record.unitDir))
  }

  override getEndPoints(): Point[] {
    return [this.basePoint]
  }

  /** The point beside the base point, on the left for a positive distance. */
  getPos(d: number): Point {
    return along(this.basePoint, leftNormal(this.unitDir), d)
  }

  /** Position along the curve in the direction of `unitDir`. */
  getParam({ x, y }: Point): number {
    return (x - this.basePoint.x) * this.unitDir.x + (y - this.basePoint.y) * this.unitDir.y
  }

  protected isLeft(point: Point): boolean {
    return cross(this.unitDir, sub(point, this.basePoint)) >= 0
  }

  /** The ends of the part inside the box, in the direction of `unitDir`. */
  protected crossingsOf(box: Bbox): Point[] {
    return this.rectIntersection(box).sort((a, b) => this.getParam(a) - this.getParam(b))
  }

  override pointIntersection(point: Point, options?: IntersectOptions): Point[] {
    return this.isPtOn(point, { extend: isExtended(options) }) ? [{ x: point.x, y: point.y }] : []
  }
}

function place(record: RayRecord, basePoint: Point, towards: Point): void {
  const { x, y } = unit(towards)
  record.unitDir.x = x
  record.unitDir.y = y
  record.basePoint = basePoint
}
