/*
 * Asks for a base point and a second point, and submits the selection with one offset for each
 * copy. onUpdate measures the step between the points and previews it; place submits that same
 * step together with the offsets of the row, which are derived from it. The question for the
 * number of items is no stage of its own: a flag diverts the prompts, the updates and the check
 * for moving on until a number is accepted. Unless single or displacement mode ends the command,
 * it returns to the second point after each placement.
 */
import { MAX_PREVIEW_ENTITY_NUM, MAX_SELECT_ENTITY_NUM_FOR_BATCH } from '#common/limits.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import { namesForCopies } from '#database/commit/transaction/stepSize.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { mul, sub } from '#geometry/base/vec.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import { canCopy, mostCopies } from '../../framework/stepSize.ts'
import { applyMotions } from '../../framework/previews/motion.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import { BaseSelectThenActJig, SELECT } from '../../framework/stages/selectThenActJig.ts'

export interface CloneData {
  models: DbEntity[]
  /** One for each copy of the selection. */
  offsets: Point[]
}

/**
 * onEnterEmpty compares stages by size, so the target has to stay above the base.
 */
const Ask = { base: 1, target: 2 } as const

const SINGLE_KEY = 'CloneSingle'

/** Where the copies of a row stand beside the first one, as multiples of the step. */
export function rowFactors(count: number, fullInsert: boolean): number[] {
  // The selection and the first copy are items already, hence the 2. Of 5 items 3 remain: repeated
  // they stand at 2, 3 and 4 steps, fitted at 1/4, 2/4 and 3/4 of the step, whose end the first
  // copy holds. A count of 2 or less leaves none.
  const extra = Math.max(0, Math.trunc(count) - 2)
  return Array.from({ length: extra }, (_, i) => (fullInsert ? (i + 1) / (extra + 1) : i + 2))
}

/** Places copies of the selection, once or again and again, alone or as an evenly spaced row. */
export class CloneJig extends BaseSelectThenActJig<CloneData> {
  readonly operation = 'move'
  /** Few things are copied with what they sit on. */
  protected override readonly takesPassives = true
  single: boolean = lastUsed.get<boolean>(SINGLE_KEY, false)
  submitCount = 0
  private displacementMode = false
  private settingArrayNumber = false
  /** Items of the row, the selection itself included; kept from one row to the next. */
  private arrayNumber?: number
  private arrayMode = false
  /** The row ends at the picked point in place of repeating the step. */
  private fullInsert = false
  private step: Point = { x: 0, y: 0 }

  override onSelected(entities: DbEntity[]): void {
    // Refused before any point is asked for, so nobody places copies that can't be committed.
    if (!canCopy(entities)) {
      this.cancel()
      return
    }
    this.modelContainer.setChildren(entities, 'CLONE')
    queueOf(this.drawing).expectObjects(namesForCopies(entities))
  }

  // ----- prompts -----

  override onStartAct(stage: number): void {
    if (this.settingArrayNumber) {
      this.setUserInputControls({ HideDynamicInputInfo: true, DrawAcquireInputLine: false })
      this.setMessage(this.text('cmd.input.A', { A: 'cmd.clone.number' }), [], this.arrayNumber)
    } else if (stage === Ask.base)
      this.setMessage(this.text('cmd.specify.AorB', { A: 'noun.point.base', B: '[]' }), [
        { intlId: 'cmd.move.displacement', abbreviation: 'D', handle: () => this.beginDisplacement() },
        this.modeKeyword,
      ])
    else this.setMessage(this.text('cmd.specify.AorB', { A: 'noun.point.second', B: '[]' }), this.placeKeywords)
  }

  private get modeKeyword(): Keyword {
    // The keyword names the mode that it leads to, not the one in force.
    const intlId = this.single ? 'cmd.clone.multiple' : 'cmd.clone.single'
    return { intlId, abbreviation: 'O', handle: () => this.toggleSingle() }
  }
  private get placeKeywords(): Keyword[] {
    const fit = { intlId: 'cmd.clone.fit', abbreviation: 'F', handle: () => this.toggleFit() }
    // Fit is offered only after a number was accepted, since without a row it changes nothing.
    return [
      { intlId: 'cmd.clone.array', abbreviation: 'A', handle: () => this.askNumber() },
      ...(this.arrayMode ? [fit] : []),
    ]
  }

  private toggleSingle(): void {
    this.single = !this.single
    lastUsed.set(SINGLE_KEY, this.single)
    this.resetStage()
  }
  private toggleFit(): void {
    this.fullInsert = !this.fullInsert
    this.resetStage()
  }
  private askNumber(): void {
    this.settingArrayNumber = true
    this.resetStage()
  }
  /**
   * Skips the base point: the converted zero point takes its place, and the step is measured from
   * there. A placement made this way ends the command even in multiple mode.
   */
  private beginDisplacement(): void {
    this.displacementMode = true
    this.startPos = this.view.coordinate.getWCSPoint({ x: 0, y: 0 })
    this.resetStage(Ask.target)
  }

  // ----- placing -----

  override onUpdate(stage: number): void {
    if (stage === SELECT) return
    if (this.settingArrayNumber) {
      // A number that was typed; the pointer says nothing here.
      this.acquireNumber({ clearInput: false })
      return
    }
    const point = this.acquirePoint()?.point
    if (!point || stage === Ask.base || !this.startPos) return
    // Kept for place, which acquires no point of its own.
    this.step = sub(point, this.startPos)
    this.modelContainer.show([{ translate: this.step }])
    this.showRow()
  }

  private get rowOffsets(): Point[] {
    // Without a row only the first copy is placed; its offset is the step itself and never part of
    // this list.
    if (!this.arrayMode || this.arrayNumber === undefined) return []
    return rowFactors(this.arrayNumber, this.fullInsert).map((factor) => mul(this.step, factor))
  }

  private showRow(): void {
    const { selected, rowOffsets } = this
    // Only whole copies of the selection are shown, as many as the preview limit has room for. The
    // rest of the row is still submitted.
    const room = Math.floor(MAX_PREVIEW_ENTITY_NUM / selected.length)
    const copies = rowOffsets.slice(0, room).flatMap((translate) =>
      selected.map((entity) => {
        const copy = entity.clone()
        applyMotions(copy, [{ translate }])
        return copy
      }),
    )
    this.setPreviewEntities('row', copies)
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // As long as takeNumber returns false the question stays open, whether the step came from a
    // click or from typing.
    return this.settingArrayNumber ? this.takeNumber() : super.canMoveToNextStage(stage, source)
  }
  private takeNumber(): boolean {
    // Without a typed number the one of the previous row is taken again.
    const number = this.values.typed?.number ?? this.arrayNumber
    if (number === undefined) return false
    // A typing error must not fill the drawing.
    const { selected } = this
    // The selection counts as an item, so a row needs one copy fewer than its number. The coarse
    // limit is tried first, and mostCopies is asked only about numbers within it. What it returns
    // counts entities: 10 of them with 3 selected allow 1 + 3 = 4 items.
    let most = Math.floor(MAX_SELECT_ENTITY_NUM_FOR_BATCH / selected.length)
    const copies = number <= most ? mostCopies(selected, number - 1) : undefined
    if (copies !== undefined) most = 1 + Math.floor(copies / selected.length)
    const isPossible = number <= most
    // A refused number is not stored, so that of the previous row survives.
    if (isPossible) this.arrayNumber = number
    else this.setHint(this.text('cmd.clone.tooMany', { C: most }))
    return isPossible
  }

  override onStopAct(stage: number): void {
    if (this.settingArrayNumber) {
      // Cleared before the stage is reset, because the prompts and updates look at this flag
      // first.
      this.settingArrayNumber = false
      this.arrayMode = true
      this.resetStage()
    } else if (stage === Ask.base) this.startPos = this.acquirePoint()?.point
    else this.place()
  }

  private place(): void {
    // All of this is read before submitting; the start point is put back below for the next
    // placement.
    const { selected: models, step, rowOffsets, startPos } = this
    this.submitCount++
    void this.submit({ models, offsets: [step, ...rowOffsets] })
    this.setPreviewEntities('row', [])
    if (this.single || this.displacementMode) this.end()
    else {
      // The next copy is placed from the same base point.
      this.startPos = startPos
      // onSelected announced the objects of the first placement only, so each further one is
      // announced here.
      queueOf(this.drawing).expectObjects(namesForCopies(models))
      this.resetStage(Ask.target)
    }
  }

  /** After the first copy Enter is the way out. */
  override onEnterEmpty(): void {
    // Without a number the question stays open.
    if (this.settingArrayNumber) return
    // Before the target stage there is nothing to finish, and the inherited handling applies.
    if (this.currentStage >= Ask.target) this.end()
    else super.onEnterEmpty()
  }

  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
