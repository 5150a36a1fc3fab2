/*
 * Defines the ways to make a construction line. Each way lists its steps, and its `build` turns
 * their answers, in the same order, into a base point and a direction. `kept` tells the jig how
 * many leading answers survive for the next line, so it must fit the order of the steps.
 */
import { toRadian } from '#geometry/base/angle.ts'
import { direction } from '#geometry/line/lineMath.ts'
import type { Point, RayRecord } from '#geometry/base/types.ts'
import { add, leftNormal, length, polar, unit } from '#geometry/base/vec.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { throughPoint } from '../ray/rayJig.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { angle, point, steps } from '../steps.ts'

/**
 * Last step of the ways that end with a point to pass through.
 */
const through = point('noun.point.pass')

export abstract class XLineChildStage<A extends unknown[] = any[]> extends ShapeChildStage<RayRecord, A> {
  /** So many answers hold for the next line too. */
  readonly kept: number = 0

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    this.ownerJig.setUserInputControls({ DrawAcquireInputLine: false })
  }

  protected override keywordsAt(stage: number): Keyword[] {
    // Another way can be chosen only before the first answer.
    if (stage > 0) return []
    return [
      this.way('hor', 'cmd.xline.horizontal', 'H'),
      this.way('ver', 'cmd.xline.vertical', 'V'),
      this.way('ang', 'word.angle', 'A'),
      this.way('bisect', 'cmd.xline.bisect', 'B'),
    ]
  }

  /**
   * Angles count from the user's x axis, so the current turn of the view is added. With no turn at
   * all the direction is exactly (1, 0), free of rounding.
   */
  protected at({ x, y }: Point, radians: number): RayRecord {
    const turn = this.view.coordinate.currentAngle + radians
    return { basePoint: { x, y }, unitDir: turn ? polar({ x: 0, y: 0 }, 1, turn) : { x: 1, y: 0 } }
  }
}

export class XLineThroughChildStage extends XLineChildStage<[Point, Point]> {
  override readonly kept = 1
  readonly steps = steps(point('cmd.xline.point'), through)
  readonly build = throughPoint
}

export class XLineHorizontalChildStage extends XLineChildStage<[Point]> {
  readonly steps = steps(through)

  /**
   * Once a way is chosen, the others aren't offered again, not even at the first step.
   */
  protected override keywordsAt(): Keyword[] {
    return []
  }
  build(at: Point): RayRecord {
    const line = this.at(at, 0)
    // The vertical line is the horizontal one turned by a right angle, so it follows a turned view
    // too.
    return this.ownerJig.childStageType === 'ver' ? { ...line, unitDir: leftNormal(line.unitDir) } : line
  }
}

export class XLineAngleChildStage extends XLineChildStage<[number, Point]> {
  /**
   * The angle holds, and each further point gives a parallel line.
   */
  override readonly kept = 1
  readonly steps = steps(angle('cmd.xline.angleOf'), through)

  protected override keywordsAt(): Keyword[] {
    return []
  }
  build(degrees: number, at: Point): RayRecord {
    return this.at(at, toRadian(degrees))
  }
}

/** Halves the angle at a vertex. */
export class XLineBisectChildStage extends XLineChildStage<[Point, Point, Point]> {
  /**
   * Vertex and start hold, so the next line needs only another end.
   */
  override readonly kept = 2
  /**
   * The rubber band of both sides begins at the first answer; otherwise that of the end would
   * begin at the start point. Has to stand above `steps`, as fields are set in order.
   */
  private readonly vertex = { from: (vertex: Point) => vertex }
  readonly steps = steps(
    point('cmd.xline.vertex'),
    point('cmd.xline.angleStart', this.vertex),
    point('cmd.xline.angleEnd', this.vertex),
  )
  protected override keywordsAt(): Keyword[] {
    return []
  }
  build({ x, y }: Point, start: Point, end: Point): RayRecord {
    const [a, b] = [start, end].map((p) => direction({ x, y }, p))
    // The sum of two directions points midway: (1, 0) and (0, 1) give (1, 1), which is 45 degrees.
    // For (1, 0) and (-1, 0) it vanishes and has no direction to scale.
    const sum = add(a, b)
    // Opposite directions are halved by their perpendicular.
    const unitDir = length(sum) > 1e-9 ? unit(sum) : leftNormal(a)
    return { basePoint: { x, y }, unitDir }
  }
}
