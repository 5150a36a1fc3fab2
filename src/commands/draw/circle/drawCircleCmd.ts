/*
 * Runs the circle jig, then stores the finished circle and remembers its radius for the next one.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { CircleRecord } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitEntity } from '../shapeJig.ts'
import { CircleJig } from './circleJig.ts'
import { lastRadius } from './lastRadius.ts'

export class DrawCircleCmd extends BaseCmd<CircleRecord> {
  override initJig(attrs: this['attrs']) {
    return new CircleJig(attrs)
  }

  override onEnd(circle?: CircleRecord): void {
    // A cancelled command gives no circle, so the remembered radius stays as it was.
    if (!circle) return
    lastRadius.set(circle.radius)
    void commitEntity(this, 'DrawCircleCmd', ObjectNameEnum.Circle, circle)
  }
}
