import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { getDisplayInfo } from './displayInfo.ts'
import { Measurement } from './measurement.ts'

/** The coordinates of points in the user's system, one after the other until Enter. */
export class CoordinateJig extends BaseJig {
  private readonly measurement = new Measurement(this, 'coordinate')
  private readonly points: Point[] = []
  private pointed?: Point

  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false })
    this.setMessage(this.text('cmd.specify.A', { A: this.points.length ? 'noun.point.next' : 'noun.measure.point' }))
  }
  override onUpdate(): void {
    if (!this.measurement.isExternalUIActive) this.pointed = this.acquirePoint()?.point
  }
  override canMoveToNextStage(): boolean {
    return !this.measurement.isExternalUIActive && this.pointed !== undefined
  }

  override onStopStage(): void {
    const { points, pointed, view, drawing } = this
    if (!pointed) return
    points.push(view.coordinate.applyToPoint(pointed, 'UCS'))
    this.addPreviewEntities('points', [{ typeName: ObjectNameEnum.Point, x: pointed.x, y: pointed.y }])
    const { x, y } = points[points.length - 1]
    this.measurement.report(this.rows, [`X: ${drawing.getLinearUnitStr(x)}, Y: ${drawing.getLinearUnitStr(y)}`])
  }
  private get rows() {
    return getDisplayInfo((id, values) => this.text(id, values)).getPointsInfo(this.points)
  }

  override onEnterEmpty(): void {
    if (this.measurement.isExternalUIActive) this.measurement.again()
    else this.measurement.showResult(this.rows, [])
  }
}
