/*
 * Gathers the corners of a closed polygon, one for each stage, and hands the list over on Enter. A
 * stage that stops stores its point, while updates draw the stored corners plus the pointer's
 * position as a preview. Prompt, undo and preview all work on the same list.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'

/** Asks for the corners of a region until Enter. */
export class DesignateRegionJig extends BaseJig<Point[]> {
  private readonly corners: Point[] = []

  override onStartStage(): void {
    const { corners } = this
    this.startPos = corners.at(-1)
    const undo = { intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.undo() }
    if (corners.length) this.setMessage(this.text('cmd.specify.Aor', { A: 'noun.point.next' }), [undo])
    else this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.first' }))
  }

  override undo(): void {
    this.corners.pop()
    this.resetStage()
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    // The copy keeps the pointer's position out of the stored corners.
    const points = point ? [...this.corners, point] : this.corners
    const region = { typeName: ObjectNameEnum.Polygon, points, closed: true }
    this.setPreviewEntity('region', points.length > 1 ? region : undefined)
  }

  override onStopStage(): void {
    const point = this.acquirePoint()?.point
    const last = this.corners.at(-1)
    // A point equal to the last corner is dropped, so clicking twice on one spot adds no edge
    // without length. Earlier corners aren't compared.
    if (point && !(last && samePoint(point, last))) this.corners.push(point)
  }

  override onEnterEmpty(): void {
    // Two corners enclose nothing, so Enter cancels below three.
    if (this.corners.length > 2) this.end(this.corners)
    else this.cancel()
  }
}

/** Changes nothing: the points go to the `onEnd` of the interface that the command was started with. */
export class DesignateRegionCmd extends BaseCmd<Point[]> {
  override initJig(attrs: this['attrs']) {
    return new DesignateRegionJig(attrs)
  }
}
