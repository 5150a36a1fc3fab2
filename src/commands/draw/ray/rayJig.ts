/*
 * Builds a ray from a base point and a second point that only gives the direction. The jig runs a
 * single way with these two questions, and a start point handed over by the command answers the
 * first.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { direction } from '#geometry/line/lineMath.ts'
import type { Point, RayRecord } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { ShapeJig } from '../shapeJig.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { point, steps } from '../steps.ts'

/** Through a second point; also how a construction line is given. */
export const throughPoint = ({ x, y }: Point, through: Point): RayRecord | undefined =>
  samePoint({ x, y }, through) ? undefined : { basePoint: { x, y }, unitDir: direction({ x, y }, through) }

class RayChildStage extends ShapeChildStage<RayRecord, [Point, Point]> {
  readonly steps = steps(point('noun.point.startPos'), point('noun.point.pass'))
  readonly build = throughPoint

  override onStartStage(stage: number): void {
    // The controls are set after the super call, so that the values here are the last ones given.
    super.onStartStage(stage)
    this.ownerJig.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
  }
}

export class RayJig extends ShapeJig<RayRecord> {
  readonly typeName = ObjectNameEnum.Ray
  readonly defaultWay = 'ray'
  readonly ways = { ray: RayChildStage }

  override onPrepare(): void {
    const { startPos } = this.attrs
    // The given start has to be among the answers before the base class prepares the first
    // question.
    if (startPos) this.answers.push(startPos)
    super.onPrepare()
  }
}
