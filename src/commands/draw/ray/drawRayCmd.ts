/*
 * Commits each finished ray and starts again from the same base point, so that one start serves a
 * whole fan of rays. Without a ray nothing is stored and the repetition ends.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { RayRecord } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitEntity } from '../shapeJig.ts'
import { startAgain } from '../startAgain.ts'
import { RayJig } from './rayJig.ts'

/** Ray after ray from one point, until Enter or Esc. */
export class DrawRayCmd extends BaseCmd<RayRecord> {
  override initJig(attrs: this['attrs']) {
    return new RayJig(attrs)
  }

  override onEnd(ray?: RayRecord): void {
    if (ray) startAgain(this, { startPos: ray.basePoint }, commitEntity(this, 'DrawRayCmd', ObjectNameEnum.Ray, ray))
  }
}
