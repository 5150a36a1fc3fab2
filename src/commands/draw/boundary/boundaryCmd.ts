/*
 * Turns the outlines gathered by the jig into closed polylines, all in one transaction, so that
 * one run of the command gives one batch.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type BoundaryData, BoundaryJig } from './boundaryJig.ts'
import { drawnAttrs } from '../drawnLook.ts'

/** Makes closed polylines of closed regions; what bounds them stays as it is. */
export class BoundaryCmd extends BaseCmd<BoundaryData> {
  override initJig(attrs: this['attrs']) {
    return new BoundaryJig(attrs)
  }

  override onEnd(data?: BoundaryData): void {
    // A cancelled command brings no data; returning here keeps it from committing an empty batch.
    if (!data?.dataArray.length) return
    void commitChanges(this, 'BoundaryCmd', [], (transaction) => {
      for (const dataArray of data.dataArray)
        transaction.newEntity(ObjectNameEnum.PolylinePlus, {
          ...drawnAttrs(this.drawing),
          dataArray,
          closed: true,
        })
    })
  }
}
