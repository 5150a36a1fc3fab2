/*
 * Offers three ways of drawing a regular polygon, keyed by the names that the stages' keywords
 * pass on to switch; "corner" is the default.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { ShapeJig } from '../shapeJig.ts'
import {
  PolygonChildStageCorner,
  PolygonChildStageEdge,
  PolygonChildStageSide,
  type PolygonRecord,
} from './polygonStages.ts'

export class PolygonJig extends ShapeJig<PolygonRecord> {
  readonly typeName = ObjectNameEnum.Polygon
  readonly defaultWay = 'corner'
  readonly ways = { corner: PolygonChildStageCorner, side: PolygonChildStageSide, edge: PolygonChildStageEdge }
}
