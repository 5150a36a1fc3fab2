/*
 * Turns one line about its end near a reference line until both enclose the angle that the user
 * enters. The base jig supplies the two lines, from which onLines works out the corner; the angle
 * stage then offers the present angle and builds the turned line for preview and commit. The
 * corner is kept as measured, so each new angle starts from the same state.
 */
import { turnText } from '#common/numbers/numberForms.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbLine } from '#database/entities/line/line.ts'
import { directionAngle, toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, polar, sub } from '#geometry/base/vec.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import {
  attrsOf,
  type ChangedLine,
  changedLine,
  commitLine,
  endsFrom,
  endsOf,
  LINE,
  TwoLinesJig,
} from './twoLinesJig.ts'

interface Turned {
  changed: ChangedLine
}

/** The corner of two lines: the line turns about its end there, on the side where it lies. */
interface Corner {
  pivot: Point
  far: Point
  /** Radians; direction of the other line, away from the corner. */
  direction: number
  side: 1 | -1
}

function cornerOf(reference: DbLine, line: DbLine): Corner {
  const [a, b] = endsOf(line)
  const near = (p: Point) => distance(p, endsFrom(reference, p)[0])
  // The end closer to the reference line stays fixed; when both are equally close, the first one
  // does.
  const [pivot, far] = near(a) <= near(b) ? [a, b] : [b, a]
  const [from, to] = endsFrom(reference, pivot)
  // Negative means that the line lies clockwise of the reference. From (0, 0) to (10, 0) with the
  // far end at (5, -5) the cross product is -50, so side is -1. Parallel lines give 0 and count as
  // 1.
  const side = cross(sub(to, from), sub(far, pivot)) < 0 ? -1 : 1
  return { pivot, far, direction: directionAngle(from, to), side }
}

/**
 * The stage that follows the picking of the second line.
 */
const ANGLE = LINE + 1

/** Turns a line until it makes an angle with another one. */
export class AngleConstraintJig extends TwoLinesJig<Turned> {
  protected readonly prompts = ['cmd.constraint.reference', 'cmd.angleConstraint.line'] as const
  private corner?: Corner

  override onPrepare(): void {
    this.maxStage = ANGLE + 1
  }
  protected onLines(reference: DbLine, line: DbLine): void {
    this.corner = cornerOf(reference, line)
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    const { corner } = this
    if (stage !== ANGLE || !corner) return
    this.setCursor('cross')
    this.setUserInputControls({ HideDynamicInputInfo: true, DrawAcquireInputLine: false })
    const { pivot, far, direction, side } = corner
    // Multiplying by side measures the angle towards the line, and 720 keeps the remainder from
    // going negative. For -45 degrees on side -1 this is 45 + 720 = 765, which leaves 45.
    const present = Math.abs(toDegree(directionAngle(pivot, far) - direction) * side + 720) % 360
    this.startPos = undefined
    this.setMessage(this.text('cmd.angleConstraint.angle'), [], turnText(present, this.drawing.systemVariable))
  }

  override onUpdate(stage: number): void {
    const { corner, line } = this
    const degrees = stage === ANGLE ? this.acquireAngle()?.amount : undefined
    if (!corner || !line || degrees === undefined) return
    const { pivot, far, direction, side } = corner
    // Keeps the length and the side. With the corner above, 90 degrees points the line straight
    // down instead of up.
    const moved = polar(pivot, distance(pivot, far), direction + side * toRadian(degrees))
    const changed = changedLine(line, pivot, moved)
    this.data = { changed }
    this.setPreviewEntity('line', { typeName: ObjectNameEnum.Line, ...attrsOf(changed) })
  }

  override canMoveToNextStage(stage: number): boolean {
    // The angle stage waits until onUpdate has built a turned line, so that onEnd has something to
    // commit.
    return stage !== ANGLE || this.data !== undefined
  }
}

export class AngleConstraintCmd extends BaseCmd<Turned> {
  override initJig(attrs: this['attrs']) {
    return new AngleConstraintJig(attrs)
  }
  override onEnd(data?: Turned): void {
    if (data) commitLine(this, 'AngleConstraintCmd', data.changed)
  }
}
