/*
 * Runs the spline jig, passes undo on to it and stores its points as one spline entity.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitEntity } from '../shapeJig.ts'
import { DrawSplineJig, type SplineData, splineRecord } from './splineJig.ts'

export class DrawSplineCmd extends BaseCmd<SplineData> {
  override initJig(attrs: this['attrs']) {
    return new DrawSplineJig(attrs)
  }

  override undo(): void {
    this.jig?.undo?.()
  }

  override onEnd(data?: SplineData): void {
    // A curve needs two points; with fewer, the command ends without a commit.
    if (data && data.points.length > 1)
      void commitEntity(this, 'DrawSplineCmd', ObjectNameEnum.Spline, splineRecord(data))
  }
}
