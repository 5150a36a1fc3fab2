/*
 * Asks for the input of an ellipse or elliptical arc and builds the record from it. The way chosen
 * in the owning jig supplies the first three steps and the ellipse itself. The arc adds two
 * directions seen from the centre and cuts its piece out of that ellipse.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { ellipseArcBetween } from '#geometry/ellipse/ellipseArcMath.ts'
import { pointInDirection } from '#geometry/ellipse/ellipseMath.ts'
import type { EllipseArcRecord, EllipseRecord, Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { direction, steps } from '../steps.ts'
import { type EllipseType, ellipseWay } from './ellipseWays.ts'

abstract class OvalChildStage<R extends object, A extends unknown[]> extends ShapeChildStage<R, A> {
  /**
   * Set here because the subclasses read it in their own field initialisers, which run after those
   * of the base class.
   */
  protected readonly ellipse = ellipseWay(this.ownerJig.childStageType as EllipseType)

  protected override keywordsAt(stage: number): Keyword[] {
    // The third answer can be a length or a tilt, and the keyword swaps them: 'axis' offers
    // 'axisTilted' under R, which offers 'axis' under L.
    if (stage === 2) return [this.way(...this.ellipse.other)]
    return stage || this.ownerJig.childStageType !== 'axis' ? [] : [this.way('center', 'cmd.ellipse.center', 'C')]
  }
}

export class EllipseChildStage extends OvalChildStage<EllipseRecord, [Point, Point, number]> {
  readonly steps = this.ellipse.steps

  protected override keywordsAt(stage: number): Keyword[] {
    const arc = () => void this.ownerJig.editor.triggerCmd('drawEllipseArc')
    const more = stage ? [] : [{ intlId: 'cmd.ellipse.arc', abbreviation: 'A', handle: arc }]
    return [...more, ...super.keywordsAt(stage)]
  }
  build(a: Point, b: Point, rest: number) {
    return this.ellipse.build(a, b, rest)
  }
}

/** The ellipse first, then where the arc begins and ends; counter-clockwise. */
export class EllipseArcChildStage extends OvalChildStage<EllipseArcRecord, [Point, Point, number, number, number]> {
  readonly steps = steps(
    ...this.ellipse.steps,
    direction('cmd.ellipse.arcStart', { from: this.ellipse.centerOf }),
    direction('cmd.ellipse.arcEnd', { from: this.ellipse.centerOf }),
  )

  protected override sketch(a: Point, b: Point, rest?: number): PreviewRecord | undefined {
    const ellipse = rest === undefined ? undefined : this.ellipse.build(a, b, rest)
    return ellipse && this.ownerJig.previewOf(ellipse, ObjectNameEnum.Ellipse)
  }
  protected override allows(a: Point, b: Point, rest?: number): boolean {
    // Refuses a third answer that leaves no ellipse, such as a half axis of 0, before the arc's
    // ends are asked for.
    return rest === undefined || this.ellipse.build(a, b, rest) !== undefined
  }
  build(a: Point, b: Point, rest: number, from: number, to: number) {
    const ellipse = this.ellipse.build(a, b, rest)
    if (!ellipse) return undefined
    const [start, end] = [from, to].map((turn) => pointInDirection(ellipse, turn))
    // Equal directions give the same point twice, and then there is no arc.
    return samePoint(start, end) ? undefined : ellipseArcBetween(ellipse, start, end, false)
  }
}
