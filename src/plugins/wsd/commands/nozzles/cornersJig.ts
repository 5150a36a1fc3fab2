/*
 * Asks for two opposite corners, previews what would fill the rectangle between them, and hands
 * both to span. A single stage serves both clicks: whether corner is set tells which one is
 * awaited, and resetting the stage starts the next. Subclasses supply the preview, the reasons to
 * refuse and the work itself, and call nextRectangle to begin again.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { Corners } from '../../../shared/placing/arranging.ts'
import { SymbolJig } from '../../../shared/placing/symbolJig.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import type { NozzleParams } from '../../panels/nozzles/nozzleRecord.ts'

export const outlineOf = (corners: Corners): TemplateRecord[] =>
  corners.map(({ x: x1, y: y1 }, i) => {
    // The remainder closes the outline: of four corners, the last at index 3 joins (3 + 1) % 4 =
    // 0, the first.
    const { x: x2, y: y2 } = corners[(i + 1) % corners.length]
    return { typeName: ObjectNameEnum.Line, x1, y1, x2, y2, color: DEFAULT_COLOR.previewColor, lineType: 'DASHED' }
  })

const CORNERS = 0

/** Two clicks span a rectangle, which is filled with sprinklers; then the next one is asked for. */
export abstract class CornersJig<P extends NozzleParams, D> extends SymbolJig<P, D> {
  /**
   * Undefined while the first corner is awaited; prompt, preview and checks all depend on it.
   */
  protected corner?: Point

  /** What is shown while the rectangle follows the pointer. */
  protected abstract records(corner: Point, opposite: Point): TemplateRecord[]
  /** The message that says why nothing comes of it. */
  protected abstract refusal(corner: Point, opposite: Point): string | undefined
  protected abstract span(corner: Point, opposite: Point): void

  override onPrepare(): void {
    super.onPrepare()
    this.fetch()
  }
  protected override onParamsChanged(changes: Partial<P>): void {
    super.onParamsChanged(changes)
    if (changes.symbolId) this.fetch()
  }
  private fetch(): void {
    // The symbol may arrive after the jig has ended, so the preview is refreshed only while it
    // still runs.
    fetchSymbol(this.drawing, this.params.symbolId, () => this.isRunning && this.update())
  }

  override onStartStage(_stage: number): void {
    this.startPos = this.corner
    const OppositeCorner = this.corner !== undefined
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true, OppositeCorner })
    this.setMessage(this.text(this.corner ? 'wsd.jdpt.lastPoint' : 'wsd.jdpt.firstPoint'))
  }
  override onUpdate(_stage: number): void {
    const { corner } = this
    const point = this.acquirePoint()?.point
    // With no first corner, or with the pointer still on it, the list is empty and clears the
    // former preview.
    this.setPreviewEntities('corners', corner && point && !samePoint(corner, point) ? this.records(corner, point) : [])
  }

  protected override get symbolId(): string {
    return this.params.symbolId ?? ''
  }
  protected override get awaitsSymbol(): boolean {
    // The first corner can be set without the symbol; waiting matters from then on.
    return this.corner !== undefined && super.awaitsSymbol
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Besides a click, only typed values complete a corner, so a bare enter doesn't.
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    const { corner } = this
    // Two equal corners span nothing and are turned down without a hint, unlike a refusal from the
    // subclass.
    if (!point || (corner && samePoint(corner, point))) return false
    const refusal = corner && this.refusal(corner, point)
    if (refusal) this.setHint(this.text(refusal))
    return !refusal
  }
  override onStopStage(_stage: number): void {
    // The cast relies on canMoveToNextStage, which lets no stage pass without a point.
    const point = this.acquirePoint()?.point as Point
    const { corner } = this
    if (corner) this.span(corner, point)
    else {
      this.corner = point
      this.resetStage(CORNERS)
    }
  }
  protected nextRectangle(): void {
    // The corner must go before the stage restarts, since onStartStage reads it to choose the
    // prompt and start point.
    this.corner = undefined
    this.setPreviewEntities('corners', [])
    this.resetStage(CORNERS)
  }
}
