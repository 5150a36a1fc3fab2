/*
 * Lets the user pick what is printed and keeps the outcome in `data`. A window takes two stages,
 * one for each corner, or four once a size is to be typed: corner, length, width and the side on
 * which it lies. Title blocks take a single stage that collects a selection. In each stage
 * `onUpdate` reads the input into `first` and `rect`, `canMoveToNextStage` decides whether it
 * suffices and stores typed numbers in `size`, and `onStopStage` turns the last state into the
 * result.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { MAX_SELECT_ENTITY_NUM_FOR_BATCH } from '#common/limits.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbBlockReference } from '#database/entities/block/reference.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { add, rotateVector, sub } from '#geometry/base/vec.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import { rectOnScreen } from '../selection/selectionArea.ts'
import type { Keyword, StepSource } from '../framework/input/vocabulary.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { type PrintResult, type PrintWindow, windowOfRect } from './printWindow.ts'

const color = DEFAULT_COLOR.grey
const FIRST = 0
/** Where the size is typed, it takes this stage for the length, one for the width and one for the side. */
const SECOND = 1
/**
 * Only reached after `askSize` has raised `maxStage` to 4. By two corners the last stage is
 * SECOND.
 */
const SIDE = 3

/** Asks what is printed: a window, or title blocks one by one. */
export class PrintJig extends BaseJig<PrintResult> {
  private first?: Point
  /**
   * Follows the pointer from the second corner on, and is what the result is made of.
   */
  private rect?: Rect
  /**
   * Undefined while the window is picked by two corners. An empty object already means that a size
   * is being typed.
   */
  private size?: { length?: number; width?: number }

  private get isContinuous(): boolean {
    return Boolean(this.attrs.isContinuePrint)
  }

  override onPrepare(): void {
    const { windowSize, polygonPts } = this.attrs as Partial<PrintWindow>
    this.maxStage = this.isContinuous ? 1 : 2
    // Both parts of the former window must be handed in, even if empty. They are drawn at the
    // start, so that the user sees what is about to be replaced.
    if (!windowSize || !polygonPts) this.cancel()
    else if (!this.isContinuous) this.show(polygonPts)
  }

  /**
   * Without `rect` just the outline is drawn, and without corners the outline is unset as well.
   */
  private show(corners: readonly Point[], rect?: Rect): void {
    this.setPreviewEntity('window', rect && { typeName: ObjectNameEnum.Rect, ...rect, color })
    const points = corners.map(({ x, y }) => ({ x, y }))
    this.setPreviewEntity(
      'polygon',
      points.length ? { typeName: ObjectNameEnum.Polygon, points, color, lineWeight: -3 } : undefined,
    )
  }

  override onStartStage(stage: number): void {
    this.setCursor('cross')
    const undo: Keyword = { intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.giveUp() }
    if (this.isContinuous) {
      this.setCursor('rect')
      this.setUserInputControls({
        DrawAcquireInputLine: false,
        ReserveMessageOnly: true,
        UpdateSelectedModelsTips: true,
      })
      this.setMessage(this.text('noun.print.selectFrameExportedOr'), [undo])
      // Starts from an empty selection and takes block references only, as title blocks are such.
      void this.acquireSelectionSet([], undefined, {
        isReset: true,
        hideSelectedGripPoints: true,
        filterFunction: isDbBlockReference,
      })
      return
    }
    this.setUserInputControls({
      DrawAcquireInputLine: false,
      HideDynamicInputInfo: this.size !== undefined,
      OppositeCorner: stage !== FIRST,
    })
    if (stage === FIRST)
      this.setMessage(this.text('cmd.specify.AorB', { A: 'cmd.region.exportRegion', B: '[]' }), [undo])
    else if (stage === SIDE) this.setMessage(this.text('noun.specifyOtherCornerPoint'))
    else if (this.size) this.setMessage(this.text(stage === SECOND ? 'cmd.rect.lengthOf' : 'cmd.rect.widthOf'))
    else {
      // Offered just while the second corner is awaited, for once `size` is set the branches above
      // take over.
      const bySize: Keyword = { intlId: 'noun.dimension', abbreviation: 'D', handle: () => this.askSize() }
      this.setMessage(this.text('cmd.specify.AorB', { A: 'noun.point.second', B: '[]' }), [bySize])
    }
  }

  private giveUp(): void {
    if (this.isContinuous) this.drawing.selectSet.reset()
    this.cancel()
  }

  private askSize(): void {
    // Set before the stage is started again, so that it asks for a length this time and no longer
    // for a corner.
    this.size = {}
    this.maxStage = 4
    this.resetStage()
  }

  override onUpdate(stage: number): void {
    if (this.isContinuous) return
    if (this.size && stage !== SIDE) {
      this.acquireNumber({ clearInput: false })
      return
    }
    // Beyond this number of objects the point is taken without snapping.
    const isSnapped = this.drawing.entities().length <= MAX_SELECT_ENTITY_NUM_FOR_BATCH
    // From the second point on, the first is the base, from which typed distances like "200,100"
    // count.
    const point = this.acquirePoint(stage === FIRST ? undefined : this.first, { isUseSnap: isSnapped })?.point
    if (!point) return
    if (stage === FIRST) this.first = point
    else if (this.first) {
      const matrix = this.view.getTransformInActiveViewport()
      // With a typed size the pointer only tells the side; its distance from the first corner has
      // no effect.
      this.rect = rectOnScreen(this.first, this.size ? this.cornerTowards(point) : point, matrix)
      this.show(rectCorners(this.rect), this.rect)
    }
  }

  /** As far from the first corner as was typed, on the side of the pointer. */
  private cornerTowards(point: Point): Point {
    const { first = point, size } = this
    const { a, c } = this.view.getTransformInActiveViewport()
    // The offset is turned into the axes of the screen, gets its signs there and is turned back,
    // so the sides stay parallel to the screen in a turned view. Unturned, from (100, 100) with
    // the pointer at (20, 400), the offset (-80, 300) makes 50 by 30 into (-50, 30) and the corner
    // (50, 130). An offset of 0 counts as positive.
    const angle = Math.atan2(c, a)
    const { x, y } = rotateVector(sub(point, first), -angle)
    const across = { x: (x < 0 ? -1 : 1) * (size?.length ?? 0), y: (y < 0 ? -1 : 1) * (size?.width ?? 0) }
    return add(first, rotateVector(across, angle))
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // A click adds to the selection and must not end it, so only Enter goes on, and only with
    // something selected.
    if (this.isContinuous) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    if (stage === FIRST) return this.first !== undefined
    if (this.size && stage !== SIDE) {
      const number = this.values.typed?.number
      if (!number || number < 0) return false
      // The length starts a new object, so a width from before does not remain.
      this.size = stage === SECOND ? { length: number } : { ...this.size, width: number }
      return true
    }
    // A window without width or height is refused, and the stage goes on.
    return Boolean(this.rect?.width && this.rect.height)
  }

  override onStopStage(stage: number): void {
    const { windowSize, polygonPts } = this.attrs as unknown as PrintWindow
    if (this.isContinuous) {
      // Copied before the reset, which empties the selection.
      const frames: DbEntity[] = [...this.drawing.selectSet.data]
      this.drawing.selectSet.reset()
      // Earlier stages leave no result: the last is 1 by two corners and 3 with a typed size.
      this.data = { windowSize, polygonPts, frames }
    } else if (this.rect && stage === this.maxStage - 1) this.data = windowOfRect(this.rect)
  }
}
