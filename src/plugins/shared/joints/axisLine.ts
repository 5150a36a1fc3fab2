import type { DbEntity } from '#database/core/objects/entity.ts'
import type { IntersectionCache } from '#database/entities/base/extend.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { atOrigin, isIdentity } from '#database/entities/block/placement.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { MatrixRecord, Point, SnapResult } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { EntityDescription } from '#geometry/curve/curve.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, between, isArc, transformedAxis } from './axis.ts'
import { axisEntity, brokenAxes } from './axisEdits.ts'
import type { JoinedLine } from './nearby.ts'

/**
 * The base of what runs straight or round from one joint to the next: walls, pipes, beams. Whatever it shows, it is hit, cut,
 * extended and offset as its axis is.
 */
export abstract class DbAxisLine<P extends object = Record<string, any>>
  extends DbCustomBlockEntity<P>
  implements JoinedLine
{
  protected abstract curveOf(props: P): Axis
  /** The parameters of the same line along another curve. */
  protected abstract alongCurve(props: P, axis: Axis): P
  /** Without links to others, which mean nothing in a piece or a copy: they are made when it is stored. */
  protected abstract get freeProps(): P

  /** Of the line that is seen: a block may have placed it. */
  get axis(): Axis {
    const own = this.curveOf(this.customedProps)
    const matrix = this.getTransformMatrix()
    return isIdentity(matrix) ? own : transformedAxis(own, matrix)
  }
  override toGeo(): Axis {
    return this.axis
  }
  /** As an entity, which knows how lines and arcs are dragged and snapped to. */
  protected get curve(): DbEntity {
    return axisEntity(this, this.axis)
  }

  protected writeProps(customedProps: P): void {
    this.replaceAttrs({ ...this.attrs, customedProps })
  }
  /** Puts some parameters in place of the present ones. */
  write(changes: Partial<P>): void {
    this.writeProps({ ...this.customedProps, ...changes })
  }
  setByGeoLine(axis: Axis): void {
    this.writeProps(this.alongCurve(this.customedProps, axis))
  }
  /** In a block the whole line is placed, widths and all. */
  override placeBy(tf: MatrixRecord): void {
    this.replaceAttrs({ ...this.attrs, ...this.placementAfter(tf) })
  }

  override getNearest(point: Point, tol: number): SnapResult | undefined {
    const found = this.axis.getNearest(point)
    return found.minDist <= tol ? found : undefined
  }
  override getEndPoints(): Point[] {
    return this.axis.getEndPoints()
  }

  // ----- cutting, extending, offset -----

  /** A part of it, on its own: what stands on it finds its piece at the commit. */
  protected pieceProps(axis: Axis): P {
    return this.alongCurve(this.freeProps, axis)
  }
  /** Of what trimming leaves; the first piece goes on being the line. */
  protected trimmedProps(axis: Axis, _isFirst: boolean): P {
    return this.pieceProps(axis)
  }
  protected withProps(customedProps: P): this {
    const copy = this.clone()
    copy.replaceAttrs({ ...copy.attrs, ...atOrigin(), customedProps })
    return copy
  }

  override getBreakCurves(pos1: Point, pos2: Point): DbEntity[] {
    return brokenAxes(this.axis, pos1, pos2).map((axis) => this.withProps(this.pieceProps(axis)))
  }
  getTrimTwoPoints(pos: Point, meetings: readonly Point[], quickMode = false): Point[] | undefined {
    return this.axis.getTrimTwoPoints(this.axis.getNearest(pos).snapPos, meetings, quickMode)
  }
  override createTrimPreviewEntity([from, to]: Point[]): DbEntity | undefined {
    return from && to && this.withProps(this.pieceProps(between(this.axis, from, to)))
  }
  override getTrimResult(spans: (Point | Point[])[]): EntityDescription[] {
    const { axis: whole, typeName } = this
    return whole.getTrimResult(spans).map(({ attrs }, i) => {
      const axis = isArc(whole) ? GeoArc.toGeo(attrs as never) : GeoLine.toGeo(attrs as never)
      return {
        type: typeName,
        attrs: { customedProps: this.trimmedProps(axis, i === 0) },
      } as unknown as EntityDescription
    })
  }
  override getExtendTwoPoints(
    picks: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    return this.curve.getExtendTwoPoints(picks, models, cache, extend)
  }
  /** In the direction that it had. */
  override getExtendCurve([first, second]: Point[]): DbEntity {
    if (!first || !second) return this
    const { axis } = this
    const isKept =
      distance(first, axis.start) + distance(second, axis.end) <=
      distance(first, axis.end) + distance(second, axis.start)
    this.setByGeoLine(isKept ? between(axis, first, second) : between(axis, second, first))
    return this
  }
  override getOffsetCurves(offset: number, point?: Point): DbEntity[] {
    const [moved] = this.curve.getOffsetCurves?.(offset, point) ?? []
    const axis = moved?.toGeo() as Axis | undefined
    return axis ? [this.withProps(this.alongCurve(this.freeProps, axis))] : []
  }
}
