/*
 * Asks for one place and ends with it as a bare point, while typed coordinates are measured from
 * the point handed over by the run before.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { SnapOptions } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import { ShapeJig } from '../shapeJig.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { point, steps } from '../steps.ts'

class PointChildStage extends ShapeChildStage<Point, [Point]> {
  readonly steps = steps(point('cmd.point.place'))

  build({ x, y }: Point): Point {
    // Copies just the two coordinates, so anything else on the given object stays out of the
    // result.
    return { x, y }
  }
  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    const { ownerJig: jig } = this
    jig.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true, PressEnterToCancelJig: true })
    // Typed coordinates count from the point before.
    jig.startPos = jig.attrs.point1
  }
}

export class PointJig extends ShapeJig<Point> {
  readonly typeName = ObjectNameEnum.Point
  readonly defaultWay = 'point'
  /**
   * The key has to equal `defaultWay`, which picks the stage by it.
   */
  readonly ways = { point: PointChildStage }

  /** Nothing else holds a point to the one before. */
  override getSnapOptions(): SnapOptions {
    return { startPos: [], excluded: [] }
  }
}
