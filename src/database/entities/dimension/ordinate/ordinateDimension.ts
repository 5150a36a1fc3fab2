/*
 * Stores an ordinate dimension and changes its record, while `GeoOrdinateDimension` works out the
 * geometry from that record. Missing attributes are filled before they are set. Transforms, grips
 * and ties to other entities then compute new attributes, and grips and ties hand them to
 * `redraw`. Throughout, `useYAxis` decides which axis is measured, and `rotation` turns both axes.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { directionAngle, unitAt } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, copyPoint, leftNormal, sub, transform } from '#geometry/base/vec.ts'
import { isMove } from '../../base/motions.ts'
import { DbDimension, type GripInfo } from '../dimension.ts'
import { placesOn } from '../holds.ts'
import type { Tie } from '../following.ts'
import type { OrdinateAttrs } from '../record.ts'
import { GeoOrdinateDimension } from './geoOrdinate.ts'

const Grip = { point: 0, leader: 1, text: 2 } as const
const zero = { x: 0, y: 0 }

/** Says how far a point is from an origin, along one of the axes. */
export class DbOrdinateDimension extends DbDimension<OrdinateAttrs> {
  static override readonly typeName: string = ObjectNameEnum.OrdinateDimension
  static override readonly drawingAttributeName: string = 'ordinateDimensions'
  /** The origin goes along too, but is no part of the picture. */
  static override readonly pointKeys: readonly string[] = ['definePoint', 'leaderEndPoint']
  static override readonly measuredPoints: readonly Readonly<Record<number, string>>[] = [{ 0: 'definePoint' }]

  override beforeSetAttrs(record: OrdinateAttrs): OrdinateAttrs {
    const filled = super.beforeSetAttrs(record)
    // A fresh object, so that no record shares the constant. It must be set before the leader end,
    // which falls back to a copy of it.
    filled.definePoint ??= { ...zero }
    filled.leaderEndPoint ??= copyPoint(filled.definePoint)
    filled.origin ??= { ...zero }
    // With neither flag given, this makes y the measured axis and the next line sets `useXAxis` to
    // false. With only `useXAxis: true`, `useYAxis` becomes false.
    filled.useYAxis ??= !filled.useXAxis
    filled.useXAxis ??= !filled.useYAxis
    return filled
  }

  override toGeoDimension(): GeoOrdinateDimension {
    return new GeoOrdinateDimension(this.attrs, this.context)
  }
  private get ordinate(): GeoOrdinateDimension {
    return this.geo as GeoOrdinateDimension
  }

  protected override turnedAttrs(tf: MatrixRecord): Partial<OrdinateAttrs> {
    const { attrs, context, ordinate } = this
    const { origin, rotation = 0, useYAxis } = attrs
    const moved = { origin: transform(origin, tf) }
    // A plain move turns no axis, so `rotation` and `textRotate` stay out of the result.
    if (isMove(tf)) return moved
    // The axis that is measured along keeps its sense in a mirrored dimension.
    const measured = useYAxis ? leftNormal(unitAt(rotation)) : unitAt(rotation)
    // Without the translation, as this is a direction and not a place.
    const turned = transform(measured, { ...tf, tx: 0, ty: 0 })
    // `rotation` belongs to the x axis, so a turned y axis is first taken back a quarter turn.
    // Mirrored at the y axis, (0, 1) stays and gives rotation 0, while a measured x axis becomes
    // (-1, 0) and gives pi.
    const next = { ...moved, rotation: directionAngle(zero, useYAxis ? { x: turned.y, y: -turned.x } : turned) }
    if (!attrs.textRotate || !ordinate.runsAlongLine) return next
    // A text along the leader stays so that it can be read.
    return {
      ...next,
      textRotate: new GeoOrdinateDimension({ ...attrs, ...next, textRotate: 0 }, context).getTextAngle(),
    }
  }

  // ----- grips -----

  getGripPointsInfo(): GripInfo {
    return { count: 3, textIndex: Grip.text }
  }
  override getGripPoints(): GripPoint[] {
    const { definePoint, leaderEndPoint } = this.attrs
    return [definePoint, leaderEndPoint, this.ordinate.getTextGripPoint()].map(copyPoint)
  }

  override moveGripPointsAt(index: number, newPos: Point): void {
    // `rest` lacks the dragged text place, so that the text takes its default place at the new
    // leader end.
    const { textPt: _text, ...rest } = this.attrs
    const point = copyPoint(newPos)
    if (index === Grip.point) this.redraw({ ...this.attrs, definePoint: point })
    else if (index === Grip.leader) this.redraw({ ...rest, leaderEndPoint: point })
    else if (index !== Grip.text) return
    else if (this.ordinate.isFollowTextPoint()) {
      // The leader end moves by as much as the text: a drag by (30, 10) takes it from (200, 70) to
      // (230, 80).
      const offset = sub(point, this.ordinate.getTextGripPoint())
      this.redraw({ ...rest, leaderEndPoint: add(rest.leaderEndPoint, offset) })
    } else this.redraw({ ...this.attrs, textPt: point, defaultTextPt: false })
  }

  // ----- the measured point -----

  /** The value changes, so it isn't merely moved along. */
  override isCarriedBy(): boolean {
    return false
  }
  override followEntities(ties: readonly Tie[]): DbObject[] {
    // There is one measured point, so the first place found decides.
    const [place] = ties.flatMap(placesOn)
    if (!place) return []
    const { definePoint, leaderEndPoint, textPt } = this.attrs
    const offset = sub(place[1], definePoint)
    // Nothing is redrawn when the point hasn't moved. Otherwise leader and text shift along while
    // the origin stays, which is what changes the value.
    if (!offset.x && !offset.y) return []
    this.redraw({
      ...this.attrs,
      definePoint: place[1],
      leaderEndPoint: add(leaderEndPoint, offset),
      ...(textPt && { textPt: add(textPt, offset) }),
    })
    return []
  }
}
