/*
 * Stores what the rectangle jig hands over: a level shape as a rectangle, a turned one as a closed
 * polyline.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitEntity } from '../shapeJig.ts'
import { RectangleJig } from './rectangleJig.ts'
import type { RectangleRecord } from './rectangleStages.ts'

export class DrawRectangleCmd extends BaseCmd<RectangleRecord> {
  override initJig(attrs: this['attrs']) {
    return new RectangleJig(attrs)
  }

  override onEnd(shape?: RectangleRecord): void {
    if (!shape) return
    // Only a turned outline has dataArray; its type is dropped, since the entity becomes a
    // PolylinePlus.
    if ('dataArray' in shape) {
      const { dataArray } = shape
      void commitEntity(this, 'DrawPolylineCmd', ObjectNameEnum.PolylinePlus, { dataArray, closed: true })
    } else void commitEntity(this, 'DrawRectangleCmd', ObjectNameEnum.Rect, shape)
  }
}
