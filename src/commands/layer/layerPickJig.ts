/*
 * Collects objects in a single stage and hands them on as the jig's data. The start of the stage
 * sets the prompt and opens a selection, presses are noted beside it, and its end turns the
 * selection into data and empties it. A subclass can replace `options` and `choices`, which are
 * read anew at each start.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbExternalReference } from '#database/entities/externalReference/externalReference.ts'
import type { Point } from '#geometry/base/types.ts'
import { breakupBlockReference } from '#commands/selection/screenSize.ts'
import type { Keyword, StepSource } from '../framework/input/vocabulary.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'

interface PickOptions {
  /** What the objects are picked for. */
  prompt: string
  /** Put into the prompt. */
  noun?: string
  /** One click is enough. */
  isSingle?: boolean
  /**
   * Replaces a picked reference with the parts that were clicked in it.
   */
  isNested?: boolean
  accepts?(entity: DbEntity): boolean
}

/** Picks the objects whose layers are meant. */
export class LayerPickJig extends BaseJig<DbEntity[]> {
  /**
   * The selection tells which reference was taken, but not where it was clicked.
   */
  private readonly clicks: Point[] = []

  protected get options(): PickOptions {
    return this.attrs as unknown as PickOptions
  }
  protected get choices(): Keyword[] {
    return []
  }

  override onPrepare(): void {
    this.maxStage = 1
  }

  override onStartStage(): void {
    const { isSingle, accepts, prompt, noun } = this.options
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text(prompt, noun ? { A: noun } : undefined), this.choices)
    // A single pick starts empty. Otherwise an object selected earlier would already satisfy
    // `canMoveToNextStage`.
    void this.acquireSelectionSet(isSingle ? [] : this.drawing.selectSet.data, undefined, {
      isReset: isSingle,
      onlySelectByClick: isSingle,
      maxSelectionCount: isSingle ? 1 : undefined,
      filterFunction: accepts,
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
    })
  }

  override leftPress(event: PointerEvent): void {
    // Noted before the base class acts, so that the position is there if this press ends the
    // stage.
    this.clicks.push(this.view.getPosInViewportByEvent(event))
    super.leftPress(event)
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter' || (this.options.isSingle === true && this.drawing.selectSet.getSelectNum() > 0)
  }

  override onStopStage(): void {
    const { selectSet } = this.drawing
    const picked = selectSet.data
    this.data = this.options.isNested ? picked.flatMap((entity) => this.partsOf(entity)) : picked
    // What is frozen or switched off must not stay selected.
    selectSet.reset()
  }

  /** What was clicked inside a referenced drawing; the reference itself when a window has taken it. */
  private partsOf(entity: DbEntity): DbEntity[] {
    if (!isDbExternalReference(entity)) return [entity]
    const select = this.view.getSelectUtil().setInitModels(breakupBlockReference(entity)).setRequireEditable(false)
    // Each click is tried on each reference, and misses drop out. The same part may come twice,
    // which `ownLayers` evens out with its set.
    const parts = this.clicks.flatMap((pos) => select.getEntityByPos(pos) ?? [])
    return parts.length ? parts : [entity]
  }
}
