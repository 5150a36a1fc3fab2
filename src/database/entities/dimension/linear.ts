import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { footOnLine, linesCrossing, nearestOnSegment } from '#geometry/line/lineMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, midPoint, samePoint, sub } from '#geometry/base/vec.ts'
import { type AssociationOption, DbDimension, type DimensionLink, type GripInfo } from './dimension.ts'
import type { GeoLinearDimension } from './geoLinear.ts'
import type { TwoPointAttrs } from './record.ts'

export interface LinearAttrs extends TwoPointAttrs {
  /** Entities whose points the measured points follow. */
  startEntId?: string
  endEntId?: string
}

const Grip = { first: 0, otherEnd: 1, second: 2, end: 3, text: 4 } as const

/** Dimensions of the distance between two points, with a straight dimension line. */
export abstract class DbLinearDimension<A extends LinearAttrs = LinearAttrs> extends DbDimension<A> {
  static override readonly refs = [...DbDimension.refs, { path: 'startEntId' }, { path: 'endEntId' }]
  static override readonly pointKeys: readonly string[] = ['linePoint1', 'linePoint2', 'dimLinePoint']

  abstract override toGeoDimension(): GeoLinearDimension

  override beforeSetAttrs(record: A): A {
    const filled = super.beforeSetAttrs(record)
    filled.linePoint1 ??= { x: 0, y: 0 }
    filled.linePoint2 ??= { ...filled.linePoint1 }
    filled.dimLinePoint ??= { ...filled.linePoint2 }
    return filled
  }

  protected get linear(): GeoLinearDimension {
    return this.geo as GeoLinearDimension
  }
  /** The end of the dimension line on the first extension line. */
  getOtherDimLinePoint(): Point {
    return this.linear.dimLinePoints[0]
  }
  override getMidPoints(): Point[] {
    return [midPoint(...this.linear.dimLinePoints)]
  }

  // ----- grips -----

  getGripPointsInfo(): GripInfo {
    return { count: 5, textIndex: Grip.text }
  }

  override getGripPoints(): GripPoint[] {
    const { linePoint1, linePoint2, dimLinePoint } = this.attrs
    const text = this.linear.getTextGripPoint()
    return [linePoint1, this.getOtherDimLinePoint(), linePoint2, dimLinePoint, text].map(({ x, y }) => ({ x, y }))
  }

  /** The dimension line end after the second measured point has moved. */
  protected abstract endAfterMove(newPoint: Point): Point

  override moveGripPointsAt(index: number, newPos: Point): void {
    const { attrs } = this
    const point = { x: newPos.x, y: newPos.y }
    if (index === Grip.first) this.redraw({ ...attrs, linePoint1: point })
    else if (index === Grip.second) this.redraw({ ...attrs, linePoint2: point, dimLinePoint: this.endAfterMove(point) })
    else if (index === Grip.text) this.moveText(point)
    else if (index === Grip.otherEnd || index === Grip.end) this.moveLine(point)
  }

  /** A line, usually the dimension line, moved beside itself through a point. */
  getOffsetLineByPoint(point: Point, [p1, p2]: readonly [Point, Point] = this.linear.dimLinePoints): [Point, Point] {
    const away = sub(point, footOnLine(p1, p2, point))
    return [add(p1, away), add(p2, away)]
  }
  private endOn([p1, p2]: readonly [Point, Point]): Point {
    const { linePoint2, dimLinePoint } = this.attrs
    // A line through the measured points has no extension lines that could lead it.
    return samePoint(linePoint2, dimLinePoint) ? p2 : (linesCrossing(linePoint2, dimLinePoint, p1, p2) ?? p2)
  }

  private moveLine(point: Point): void {
    const { attrs } = this
    const line = this.getOffsetLineByPoint(point)
    const isMoved = attrs.textPt && !this.linear.isDefaultTextPt()
    const textPt = isMoved ? footOnLine(...line, attrs.textPt as Point) : attrs.textPt
    this.redraw({ ...attrs, dimLinePoint: this.endOn(line), textPt })
  }

  private moveText(point: Point): void {
    const { attrs } = this
    const takesLine = this.linear.fitStyle().dimtmove === 0
    const dimLinePoint = takesLine ? this.endOn(this.getOffsetLineByPoint(point)) : attrs.dimLinePoint
    this.redraw({ ...attrs, dimLinePoint, textPt: point, defaultTextPt: false })
  }

  /** Whether a point is nearer to the first extension line than to the second. */
  isPtCloseLine1(point: Point): boolean {
    const { linePoint1, linePoint2, dimLinePoint } = this.attrs
    const to = (a: Point, b: Point) => distance(point, nearestOnSegment(a, b, point))
    return to(linePoint1, this.getOtherDimLinePoint()) < to(linePoint2, dimLinePoint)
  }

  // ----- measured entities -----

  override getDimensionsByEntity(entity: DbEntity): DimensionLink[] {
    const { startEntId, endEntId, linePoint1, linePoint2 } = this.attrs
    const names = [entity.id, entity.hasCid ? entity.cid : undefined].filter(Boolean)
    const link = (name: string | undefined, associationType: number, point: Point): DimensionLink[] => {
      if (!name || !names.includes(name)) return []
      const gripPointIndex = entity.getGripPoints().findIndex((grip) => samePoint(grip, point))
      const options: AssociationOption[] = [{ associationType, gripPointIndex }]
      return [{ dimension: this, options }]
    }
    return [...link(startEntId, Grip.first, linePoint1), ...link(endEntId, Grip.second, linePoint2)]
  }

  override isAssociated(): boolean | 'partial' {
    const { reactorIds, startEntId, endEntId } = this.attrs
    if (reactorIds) return super.isAssociated()
    const count = [startEntId, endEntId].filter((id) => this._drawing.hasObject(id)).length
    return count === 2 || (count === 1 && 'partial')
  }
}
