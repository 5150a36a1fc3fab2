/*
 * Commits the point that the jig ends with and passes it on as `point1` when starting again, so
 * that the next jig can count typed coordinates from it.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitEntity } from '../shapeJig.ts'
import { startAgain } from '../startAgain.ts'
import { PointJig } from './pointJig.ts'

/** Point after point, until Enter or Esc. */
export class DrawPointCmd extends BaseCmd<Point> {
  override initJig(attrs: this['attrs']) {
    return new PointJig(attrs)
  }

  override onEnd(point1?: Point): void {
    // Without a point nothing is committed and no further run is started.
    if (point1) startAgain(this, { point1 }, commitEntity(this, 'DrawPointCmd', ObjectNameEnum.Point, point1))
  }
}
