/*
 * Runs the polygon jig, remembers how many sides its result has and commits it as an entity.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitEntity } from '../shapeJig.ts'
import { PolygonJig } from './polygonJig.ts'
import type { PolygonRecord } from './polygonStages.ts'
import { sideNumber } from './sideNumber.ts'

export class DrawPolygonCmd extends BaseCmd<PolygonRecord> {
  override initJig(attrs: this['attrs']) {
    return new PolygonJig(attrs)
  }

  override onEnd(polygon?: PolygonRecord): void {
    // A missing record and one without corners both stop here, so the remembered number never
    // becomes 0.
    if (!polygon?.points.length) return
    // A closed polygon has as many sides as corners: six points store 6.
    sideNumber.set(polygon.points.length)
    void commitEntity(this, 'DrawPolygonCmd', ObjectNameEnum.Polygon, polygon)
  }
}
