/*
 * Leads from a selection to an offset, by two points or by a displacement typed or shown from the
 * origin. The start position is the base point in the first case and the origin in the second, so
 * the target stage subtracts it either way. While the pointer moves, the offset is previewed and
 * stored as the pending result; the drawing itself is not changed here. The command receives the
 * models together with the offset.
 */
import { MAX_SELECT_ENTITY_NUM_FOR_BATCH } from '#common/limits.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint, sub } from '#geometry/base/vec.ts'
import { BaseSelectThenActJig, SELECT } from '../../framework/stages/selectThenActJig.ts'

/** Decimal places of shown coordinates. */
const PRECISION = 4

export interface MoveData {
  models: DbEntity[]
  offset: Point
}

const Ask = { base: 1, target: 2 } as const

/** What to move, from where, and to where; or a displacement alone. */
export class MoveJig<D extends MoveData = MoveData> extends BaseSelectThenActJig<D> {
  readonly operation: string = 'move'
  protected override readonly takesPassives: boolean = true
  private displacementMode = false
  /** The pointer when the displacement was asked for. As long as it rests there it says nothing. */
  private restingAt?: Point
  /** The selection, and the dimensions that measure nothing else. */
  protected moved: DbEntity[] = []

  override onPrepare(): void {
    // One past the last stage that asks for something.
    this.maxStage = Ask.target + 1
    this.maxSelectEntities = this.getMaxOperateModelNumber()
  }

  getMaxOperateModelNumber(): number {
    return MAX_SELECT_ENTITY_NUM_FOR_BATCH
  }

  override onSelected(entities: DbEntity[]): void {
    // The dimensions have to be collected before the carried ones can be taken from them. Those
    // join the selection in the preview and in the result.
    this.associatedDimensions.collect(entities)
    this.moved = [...entities, ...this.associatedDimensions.takeCarried()]
    this.modelContainer.setChildren(this.moved)
  }

  /** Where a displacement counts from. */
  private get origin(): Point {
    return this.view.coordinate.getWCSPoint({ x: 0, y: 0 })
  }

  override onStartAct(stage: number): void {
    if (stage === Ask.base) {
      const intlId = 'cmd.move.displacement'
      const displacement = { intlId, abbreviation: 'D', handle: () => this.beginDisplacement() }
      this.setMessage(
        this.text('cmd.specify.AorB', { A: 'noun.point.base', B: '[]' }),
        [displacement],
        this.text(intlId),
      )
    } else if (this.displacementMode) {
      // The proposed value is the origin in world coordinates with a z of 0, such as
      // <0.0000,0.0000,0.0000>.
      const { x, y } = this.origin
      const coordinates = [x, y, 0].map((value) => value.toFixed(PRECISION)).join(',')
      this.setMessage(this.text('cmd.move.specifiesDisplacement'), [], undefined, ` <${coordinates}>`)
    } else {
      const proposal = this.text('tips.useFirstPointAsDisplacement')
      this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.second' }), [], proposal)
    }
  }

  private beginDisplacement(): void {
    // Set before the stage changes, because onStartAct chooses its prompt by this flag.
    this.displacementMode = true
    this.restingAt = this.originMousePos
    this.startPos = this.origin
    // Without a last position an immediate Enter finds no displacement and ends without a result.
    this.lastPos = undefined
    this.resetStage(Ask.target)
  }

  override onUpdate(stage: number): void {
    if (stage === SELECT) return
    const point = this.acquirePoint()?.point
    if (!point || stage !== Ask.target || !this.startPos) return
    const { restingAt, originMousePos, values, nextPos } = this
    // A typed value or a given next position counts even if the pointer has not moved since the
    // displacement was asked for.
    const isAtRest = !values.typed && !nextPos && restingAt && originMousePos && samePoint(restingAt, originMousePos)
    if (isAtRest) this.lastPos = undefined
    const offset = isAtRest ? { x: 0, y: 0 } : sub(point, this.startPos)
    this.data = this.resultOf(offset)
    this.preview(offset)
  }

  /**
   * The cast holds for plain MoveData. A subclass whose result has more fields must override this,
   * as both onUpdate and onEnterEmpty build their results here.
   */
  protected resultOf(offset: Point): D {
    return { models: this.moved, offset } as D
  }
  protected preview(offset: Point): void {
    this.modelContainer.show([{ translate: offset }])
    // Dimensions that are not carried along as a whole are previewed apart, each by translating
    // what is moved.
    this.associatedDimensions.preview((entity) => entity.translate?.(offset))
  }

  override onStopAct(stage: number): void {
    if (stage === Ask.base) this.startPos = this.acquirePoint()?.point
  }

  /** Without a second point the first one is the displacement. */
  override onEnterEmpty(): void {
    const { startPos, lastPos, displacementMode } = this
    if (this.currentStage !== Ask.target || !startPos) {
      super.onEnterEmpty()
      return
    }
    // A base point of (30, 40) with the origin at (0, 0) moves by (30, 40). In displacement mode
    // the last position counts instead, and may be missing.
    const offset = displacementMode ? lastPos && sub(lastPos, startPos) : sub(startPos, this.origin)
    // As the prompt proposes, everything stays where it is.
    this.end(offset && this.resultOf(offset))
  }

  /** The result holds a list of its own. */
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
