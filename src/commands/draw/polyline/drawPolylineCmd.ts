/*
 * Runs the polyline jig as a command and commits its segments as a single entity. Undo is passed
 * to the jig, where it takes back the last segment of the polyline still being drawn.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type PolylineData, PolylineJig } from './polylineJig.ts'
import { drawnAttrs } from '../drawnLook.ts'

export class DrawPolylineCmd extends BaseCmd<PolylineData> {
  override initJig(attrs: this['attrs']) {
    return new PolylineJig(attrs)
  }

  override undo(): void {
    this.jig?.undo?.()
  }

  override onEnd(data?: PolylineData): void {
    // Without a segment no entity is created.
    if (!data?.dataArray.length) return
    const { dataArray, closed } = data
    void commitChanges(this, 'DrawPolylineCmd', [], (transaction) =>
      transaction.newEntity(ObjectNameEnum.PolylinePlus, { ...drawnAttrs(this.drawing), dataArray, closed }),
    )
  }
}
