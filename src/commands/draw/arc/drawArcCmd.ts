/*
 * Ties the arc jig to the command and stores its result as an arc entity; when the jig ends
 * without an arc, nothing is committed.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ArcRecord } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitEntity } from '../shapeJig.ts'
import { ArcJig } from './arcJig.ts'

export class DrawArcCmd extends BaseCmd<ArcRecord> {
  override initJig(attrs: this['attrs']) {
    return new ArcJig(attrs)
  }

  override onEnd(arc?: ArcRecord): void {
    if (arc) void commitEntity(this, 'DrawArcCmd', ObjectNameEnum.Arc, arc)
  }
}
