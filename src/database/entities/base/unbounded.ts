/*
 * Gives lines without an end, stored as a base point and a unit direction, the answers that other
 * curves take from their ends: drawing, snapping, clipping for hatches and editable properties.
 * Where a calculation needs two points, the second one is made from the direction. Edits replace
 * the attributes as a whole, and a direction given by a second point goes through pointTo, which
 * leaves the base point alone.
 */
import type { EntityAttrs, OsnapPoint } from '#database/core/objects/entity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { DrawStyle, EndlessLine, RenderOptions } from '#database/core/objects/renderer.ts'
import { isPointInBbox } from '#geometry/base/bboxMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import { GeoRay } from '#geometry/line/ray.ts'
import type { Bbox, MatrixRecord, Point, RayRecord, SnapResult } from '#geometry/base/types.ts'
import type { UnboundedLine } from '#geometry/line/unboundedLine.ts'
import { add, along, distance, samePoint, transform, unit } from '#geometry/base/vec.ts'
import { type CurveGeometry, DbCurve } from './curve.ts'
import { pointItems, shapeGroup } from './propertyRows.ts'
import type { ParallelReference } from './snapResults.ts'
import { footOn } from './straight.ts'

export interface RayAttrs extends EntityAttrs, RayRecord {}

/** How far from the base point the grips stand that turn the direction. */
export const GRIP_DISTANCE = 1000

/** What rays and construction lines share. Their boxes are nominal: tests by box let both pass. */
export abstract class DbUnboundedLine<G extends UnboundedLine & CurveGeometry> extends DbCurve<RayAttrs, G> {
  override get isUnbounded(): boolean {
    return true
  }
  start(): Point {
    return this.attrs.basePoint
  }
  /**
   * `d` is a length in drawing units only because unitDir has length one; negative values lie
   * behind the base point.
   */
  protected pointAt(d: number): Point {
    return along(this.attrs.basePoint, this.attrs.unitDir, d)
  }
  override getTessellationPoints(): Point[] {
    return [this.attrs.basePoint, this.pointAt(GRIP_DISTANCE)]
  }
  protected drawnPoints(): Point[] {
    return this.getTessellationPoints()
  }
  /** What the renderer asks of a line without end. */
  protected drawnLine({ width, height }: RenderOptions, style?: DrawStyle): EndlessLine {
    const { color, lineType, lineWeightValue, opacity, lineTypeScale } = this.getDrawStyle(style)
    const { basePoint, unitDir } = this.attrs
    // It has to cross the canvas, however it lies.
    return [basePoint, unitDir, color, Math.hypot(width, height), lineType, lineWeightValue, opacity, lineTypeScale]
  }

  protected transformed(tf: MatrixRecord): RayRecord {
    const { basePoint, unitDir } = this.attrs
    // A direction has no place, so the shift is taken out before it is transformed, and unit()
    // restores the length that a scale changes: scaled by 2, (1, 0) becomes (2, 0) and then (1, 0)
    // again.
    return { basePoint: transform(basePoint, tf), unitDir: unit(transform(unitDir, { ...tf, tx: 0, ty: 0 })) }
  }

  override getHatchGeo(viewBox?: Bbox): GeoLine[] {
    if (!viewBox) return []
    const { basePoint } = this.attrs
    // With a single hit the base point stands in as the second end, and it counts only if it lies
    // in the box, as for a ray that starts inside. A box that is merely touched gives nothing, nor
    // does one without a hit.
    const [a, b = basePoint] = this.toGeo().rectIntersection(viewBox)
    return a && (b !== basePoint || isPointInBbox(viewBox, b)) ? [new GeoLine(a, b)] : []
  }

  /** The foot of the pointer on the whole line, for a ray also behind its base point. */
  override getNearest(pos: Point, tol: number): SnapResult | undefined {
    const snapPos = footOnLine(this.attrs.basePoint, this.pointAt(1), pos)
    const minDist = distance(snapPos, pos)
    return minDist < tol ? { snapPos, minDist } : undefined
  }

  /** With the flag only while the pointer is on the line. */
  override getPerpendicular(startPos: Point, pos: Point, tol: number, flag = true): OsnapPoint | undefined {
    if (flag && !this.getNearest(pos, tol)) return undefined
    return footOn(this.attrs.basePoint, this.pointAt(1), startPos, pos)
  }

  override getParallelPoint(pos: Point, tol: number): ParallelReference | undefined {
    const nearest = this.getNearest(pos, tol)
    if (!nearest) return undefined
    const { snapPos } = nearest
    const { unitDir } = this.attrs
    // The reference is centred on the foot and reaches GRIP_DISTANCE both ways, 2000 in all, so it
    // tells a direction and not an extent.
    return { snapPos, start: along(snapPos, unitDir, -GRIP_DISTANCE), end: along(snapPos, unitDir, GRIP_DISTANCE) }
  }

  protected moveBase({ x, y }: Point): void {
    this.replaceAttrs({ ...this.attrs, basePoint: { x, y } })
  }

  /** A direction needs two points: dropped on the base point it stays as it was. */
  protected pointTo(target: Point): void {
    const { basePoint } = this.attrs
    // The sum is NaN or infinite when either coordinate is, so one test rejects input that is no
    // usable number.
    if (samePoint(basePoint, target) || !Number.isFinite(target.x + target.y)) return
    this.replaceAttrs({ ...this.attrs, unitDir: GeoRay.getToPointVector(basePoint, target) })
  }

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('basePoint.x', 'basePoint.y', 'noun.property.basePointCoordinate', { reload: true }),
        ...pointItems('x2', 'y2', 'noun.property.secondPointCoordinates', { reload: true }),
        ...pointItems('unitDir.x', 'unitDir.y', 'noun.property.directionVectorCoordinate', { disabled: true }),
      ]),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    // The second point is derived, one unit from the base point, and isn't stored.
    const second = add(this.attrs.basePoint, this.attrs.unitDir)
    if (key === 'x2') return second.x
    return key === 'y2' ? second.y : super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    const second = add(this.attrs.basePoint, this.attrs.unitDir)
    // One coordinate is replaced and the other kept: with base (0, 0) and direction (1, 0), y2 = 1
    // aims at (1, 1). Only the direction is stored, not the distance to the point typed in.
    if (key === 'x2') this.pointTo({ x: Number(value), y: second.y })
    else if (key === 'y2') this.pointTo({ x: second.x, y: Number(value) })
    else super.setProperty(key, value)
  }
}
