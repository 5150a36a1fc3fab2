/*
 * Asks for points until Enter, labels each in the drawing and reports its coordinates. A stage
 * that stops stores the point twice: converted for the text, and as picked for the position of the
 * label. Enter lists all of them, or goes on measuring if the list is already open.
 */
import type { Point } from '#geometry/base/types.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { getDisplayInfo } from './displayInfo.ts'
import { Measurement } from './measurement.ts'

/** Pixels between a point and its text. */
const LABEL_DISTANCE = 14

/** The coordinates of points in the user's system, one after the other until Enter. */
export class CoordinateJig extends BaseJig {
  private readonly measurement = new Measurement(this, 'coordinate')
  /** As they are told, and where they are. */
  private readonly points: Point[] = []
  /**
   * Runs parallel to points: the same index is the same pick, so both lists have to grow together.
   */
  private readonly places: Point[] = []
  /**
   * Size of a pixel when the labels were last drawn; unset, it makes the first update draw them.
   */
  private labelledAt?: number
  private pointed?: Point

  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false })
    this.setMessage(this.text('cmd.specify.A', { A: this.points.length ? 'noun.point.next' : 'noun.measure.point' }))
  }
  override onUpdate(): void {
    if (!this.measurement.isExternalUIActive) this.pointed = this.acquirePoint()?.point
    const pixel = pixelsInDrawing(this.view, 1)
    // Labels keep their distance in pixels, so they are redrawn when the zoom changes. With 0.5
    // units to a pixel they stand 7 units above their points.
    if (pixel !== this.labelledAt) this.showLabels(pixel)
  }

  private showLabels(pixel: number): void {
    this.labelledAt = pixel
    const labels = this.places.map(({ x, y }, i) =>
      this.measurement.label(this.textOf(this.points[i]), { x, y: y + LABEL_DISTANCE * pixel }),
    )
    this.setPreviewEntities('labels', labels)
  }
  private textOf({ x, y }: Point): string {
    const { drawing } = this
    return `X: ${drawing.getLinearUnitStr(x)}, Y: ${drawing.getLinearUnitStr(y)}`
  }
  override canMoveToNextStage(): boolean {
    return !this.measurement.isExternalUIActive && this.pointed !== undefined
  }

  override onStopStage(): void {
    const { points, places, pointed, view } = this
    if (!pointed) return
    // The label stays at the unconverted point, where the user clicked.
    const point = view.coordinate.applyToPoint(pointed, 'UCS')
    points.push(point)
    places.push(pointed)
    // Called directly, since onUpdate would see an unchanged zoom and leave the new point without
    // a label.
    this.showLabels(pixelsInDrawing(view, 1))
    this.measurement.report(this.rows, [this.textOf(point)])
  }
  private get rows() {
    return getDisplayInfo((id, values) => this.text(id, values)).getPointsInfo(this.points)
  }

  override onEnterEmpty(): void {
    if (this.measurement.isExternalUIActive) this.measurement.again()
    else this.measurement.showResult(this.rows, [])
  }
}
