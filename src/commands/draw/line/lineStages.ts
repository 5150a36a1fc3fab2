/*
 * Shows the next segment while the pointer moves and lets the command go on from it. Each update
 * acquires a point, stores both ends in `lastData` and hands the segment to the owning jig as its
 * preview 'next'. Whether a step may be taken is decided from `lastData` alone, so a preview has
 * to come first. The second stage class feeds the same preview with a length along a direction
 * that is fixed in `onPrepare`.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { lineRecord } from '#database/entities/line/edit.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { BaseChildStage } from '../../framework/stages/loopStage.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import type { LineJig } from './lineJig.ts'
import { drawnLook } from '../drawnLook.ts'

/** From the end of the last line to the next point. */
export class LineChildStage extends BaseChildStage<LineJig> {
  /**
   * Undefined until a segment was previewed. `declare` only narrows the type: a real field could
   * overwrite what the base constructor has set.
   */
  declare lastData?: { p1: Point; p2: Point }

  override onPrepare(): void {
    this.loopStage = true
  }

  get originCount(): number {
    return this.ownerJig.lineLength
  }

  protected get keywords(): Keyword[] {
    const undo = { intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.ownerJigUndo() }
    const close = { intlId: 'cmd.close', abbreviation: 'C', handle: () => this.ownerJig.close() }
    // A count of 2 or more offers both, 1 only undo, and 0 nothing, which also selects the shorter
    // prompt in `onStartStage`.
    return this.originCount > 1 ? [close, undo] : this.originCount ? [undo] : []
  }

  override onStartStage(): void {
    const { ownerJig: jig, keywords } = this
    jig.setUserInputControls({ DrawAcquireInputLine: false })
    const id = keywords.length ? 'cmd.specify.AorB' : 'cmd.specify.A'
    this.setMessage(jig.text(id, { A: 'noun.point.next', B: '[]' }), keywords)
  }

  override onUpdate(): void {
    const found = this.acquirePoint()
    if (found) this.updatePreview(found.point)
  }

  updatePreview(point: Point): void {
    const { startPos } = this
    if (!startPos) return
    // With a tangent point the segment starts there and not at `startPos`; without one it starts
    // at `startPos`.
    const from = this.view.snapUtil.getTangentPoint?.([startPos, point]) ?? startPos
    this.lastData = { p1: { ...from }, p2: { ...point } }
    this.createPreview(from, point)
  }

  protected createPreview(p1: Point, p2: Point): void {
    this.ownerJig.setPreviewEntity('next', {
      ...drawnLook(this.drawing),
      typeName: ObjectNameEnum.Line,
      ...lineRecord(p1, p2),
    })
  }

  override canMoveToNextStage(_stage: number, _source: StepSource): boolean {
    // A segment without length is refused.
    return this.lastData !== undefined && !samePoint(this.lastData.p1, this.lastData.p2)
  }

  override onEnterEmpty(): void {
    this.ownerJig.end(this.ownerJig.data)
  }

  ownerJigUndo(): void {
    this.ownerJig.undo()
  }
}

/** Goes on in a given direction, so that only the length is asked for. */
export class LineChildStageArc extends LineChildStage {
  private direction: Point = { x: 1, y: 0 }

  override onPrepare(): void {
    const [from, to] = this.ownerJig.directPoints
    this.direction = unit(sub(to, from))
  }

  override onStartStage(): void {
    this.ownerJig.setUserInputControls({ DrawAcquireInputLine: false })
    this.setMessage(this.ownerJig.text('cmd.specify.A', { A: 'cmd.line.lengthOf' }))
  }

  /** Backwards would leave the tangent, so a negative length goes forward too. */
  override onUpdate(): void {
    const { startPos } = this
    // No distance counts as 0 and fails the tolerance test, so the last preview stays; -30 is
    // drawn as 30.
    const length = Math.abs(this.ownerJig.acquireDistance(startPos)?.distance ?? 0)
    if (startPos && length > DEFAULT_TOL) this.updatePreview(along(startPos, this.direction, length))
  }
}
