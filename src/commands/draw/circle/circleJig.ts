import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { SnapOptions } from '#editor/ports.ts'
import type { CircleRecord } from '#geometry/base/types.ts'
import { ShapeJig } from '../shapeJig.ts'
import * as stage from './circleStages.ts'

export class CircleJig extends ShapeJig<CircleRecord> {
  readonly typeName = ObjectNameEnum.Circle
  readonly defaultWay = 'cr'
  readonly ways = {
    cr: stage.CircleChildStageCenter,
    cd: stage.CircleChildStageDiameter,
    '2p': stage.CircleChildStageTwoPoint,
    '3p': stage.CircleChildStageThreePoint,
    ttr: stage.CircleChildStageTtr,
    ttt: stage.CircleChildStageTtt,
  }

  /** Other circles answer with the point where they would touch this one. */
  override getSnapOptions(): SnapOptions {
    const { childStageType: way } = this
    // A diameter ends there where a radius in its direction would.
    return { ...super.getSnapOptions(), type: 'circle', drawType: way === '2p' ? 'cr' : way }
  }
}
