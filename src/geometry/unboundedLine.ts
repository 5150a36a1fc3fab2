import { type IntersectOptions, isExtended } from './curve.ts'
import { PieceCurve } from './meetingCurve.ts'
import { mirrorInLine } from './lineMath.ts'
import type { Bbox, Point, RayRecord } from './types.ts'
import { along, cross, leftNormal, rotateVector, sub, unit } from './vec.ts'

/** What rays and construction lines have in common. Their boxes are nominal and never hold the whole curve. */
export abstract class UnboundedLine extends PieceCurve implements RayRecord {
  basePoint: Point
  unitDir: Point

  constructor(basePoint: Point, direction: Point) {
    super()
    this.basePoint = { x: basePoint.x, y: basePoint.y }
    this.unitDir = unit(direction)
  }

  /** It has no end. */
  protected override get reach() {
    return undefined
  }

  /** In place, about the origin. */
  static rotate(record: RayRecord, angle: number): void {
    place(record, rotateVector(record.basePoint, angle), rotateVector(record.unitDir, angle))
  }

  /** In place. */
  static mirror(record: RayRecord, p1: Point, p2: Point): void {
    const direction = mirrorInLine({ x: 0, y: 0 }, sub(p2, p1), record.unitDir)
    place(record, mirrorInLine(p1, p2, record.basePoint), direction)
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

function place(record: RayRecord, basePoint: Point, direction: Point): void {
  const { x, y } = unit(direction)
  record.unitDir.x = x
  record.unitDir.y = y
  record.basePoint = basePoint
}
