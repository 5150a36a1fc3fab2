/*
 * Offers four ways to draw a rectangle, all going on with the same answers, and previews a turned
 * outline as the polyline it will become.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import { ShapeJig } from '../shapeJig.ts'
import * as stage from './rectangleStages.ts'

export class RectangleJig extends ShapeJig<stage.RectangleRecord> {
  readonly typeName = ObjectNameEnum.Rect
  readonly defaultWay = 'corners'
  readonly ways = {
    corners: stage.RectangleChildStageCorners,
    turned: stage.RectangleChildStageTurned,
    size: stage.RectangleChildStageSize,
    turnedSize: stage.RectangleChildStageTurnedSize,
  }

  override previewOf(shape: object): PreviewRecord {
    // The same test and the same closed flag as in DrawRectangleCmd, so that preview and stored
    // entity agree.
    if (!('dataArray' in shape)) return super.previewOf(shape)
    return super.previewOf({ dataArray: shape.dataArray, closed: true }, ObjectNameEnum.PolylinePlus)
  }
}
