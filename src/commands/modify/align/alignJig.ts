/*
 * Moves, turns and optionally scales a selection so that one or two source points come to lie on
 * their targets. After the selection, stages 1 to 4 fill `points` in pairs, and stage 5 asks
 * whether the size shall fit. `alignment` works out the values and `alignMotions` puts them in
 * order, for the preview as well as for the command. After the first pair an empty Enter ends with
 * a plain move.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint, sub } from '#geometry/base/vec.ts'
import { applyMotions, type Motion } from '../../framework/previews/motion.ts'
import { BaseSelectThenActJig, SELECT } from '../../framework/stages/selectThenActJig.ts'
import { yesNoKeywords } from '../../framework/switchMode.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'

/**
 * `basePoint` is the first target, not the source, since turning and scaling happen after the
 * move.
 */
export interface AlignData {
  models: DbEntity[]
  offset: Point
  /** Radians. */
  angle: number
  scale: number
  basePoint: Point
}

/**
 * These are stage numbers and also indexes into `prompts`; the comparison with earlier points
 * counts on their order too.
 */
const Ask = { firstSource: 1, firstTarget: 2, secondSource: 3, secondTarget: 4, fit: 5 } as const
const prompts = [
  '',
  'cmd.align.firstSource',
  'cmd.align.firstTarget',
  'cmd.align.secondSource',
  'cmd.align.secondTarget',
]
const isTarget = (stage: number) => stage === Ask.firstTarget || stage === Ask.secondTarget

/** First moved, then turned and scaled where it has come to lie. */
export const alignMotions = ({ offset, angle, scale, basePoint: base }: Omit<AlignData, 'models'>): Motion[] => [
  { translate: offset },
  ...(angle ? [{ rotate: angle, base }] : []),
  ...(scale === 1 ? [] : [{ scale, base }]),
]

/** Points of the selection, each followed by the place where it shall lie. */
export class AlignJig extends BaseSelectThenActJig<AlignData> {
  readonly operation = 'rotate'
  protected override readonly takesPassives = true
  /**
   * The point of stage n lies at index n - 1.
   */
  private readonly points: Point[] = []

  override canOperate(entity: DbEntity): boolean {
    return super.canOperate(entity) && entity.canSelect('move')
  }
  override onSelected(entities: DbEntity[]): void {
    this.modelContainer.setChildren(entities, 'ROTATE')
    this.associatedDimensions.collect(entities)
  }

  override onStartAct(stage: number): void {
    if (stage === Ask.fit) {
      this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
      this.setMessage(
        this.text('cmd.align.fit'),
        yesNoKeywords((fit) => this.finish(fit), false),
      )
      return
    }
    this.setMessage(this.text('cmd.specify.A', { A: prompts[stage] }))
  }

  /** What two or four points say; without `fit` the size stays. */
  private alignment(points: readonly Point[], fit = false): AlignData | undefined {
    const [source, target, second, secondTarget] = points
    if (!source || !target) return undefined
    const moved = { models: this.selected, offset: sub(target, source), angle: 0, scale: 1, basePoint: target }
    // Coinciding points have no direction, and a source distance of 0 would be a divisor below, so
    // only the move remains.
    if (!second || !secondTarget || samePoint(source, second) || samePoint(target, secondTarget)) return moved
    // Sources (0,0) and (10,0) with targets (5,5) and (5,25) give a quarter turn about (5,5); with
    // `fit` the scale is 20 / 10 = 2.
    const angle = directionAngle(target, secondTarget) - directionAngle(source, second)
    const scale = fit ? distance(target, secondTarget) / distance(source, second) : 1
    return { ...moved, angle, scale }
  }

  override onUpdate(stage: number): void {
    if (stage === SELECT || stage === Ask.fit) return
    const point = this.acquirePoint()?.point
    // The cursor counts only while a target is asked for. During a source stage the preview shows
    // what the finished pairs say.
    const data = this.alignment(point && isTarget(stage) ? [...this.points, point] : this.points)
    if (data) this.show(alignMotions(data))
  }
  private show(motions: Motion[]): void {
    this.modelContainer.show(motions)
    this.associatedDimensions.preview((entity) => applyMotions(entity, motions))
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT) return super.canMoveToNextStage(stage, source)
    const point = this.values.typed?.point ?? this.nextPos
    if (stage === Ask.fit || !point) return false
    // Points that coincide give no direction.
    const other = stage >= Ask.secondSource ? this.points[stage - Ask.secondSource] : undefined
    return !other || !samePoint(point, other)
  }

  override onStopAct(stage: number): void {
    const point = this.acquirePoint()?.point
    if (!point) return
    this.points.push({ ...point })
    // From a point to its target, and from there to nothing.
    this.startPos = isTarget(stage) ? undefined : point
  }

  /** One pair of points is enough to move. */
  override onEnterEmpty(): void {
    // Two points mean that the second source is being asked for. With one, three or four points an
    // empty Enter does nothing.
    if (this.points.length === 2) this.finish(false)
    else if (this.currentStage === SELECT) super.onEnterEmpty()
  }

  private finish(fit: boolean): void {
    this.end(this.alignment(this.points, fit))
  }

  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
