/*
 * Asks for a source entity and then for targets, and shows the targets in their new look while
 * they are being picked. The source stage is skipped when one is handed in or exactly one entity
 * is selected. Pointer moves and selection changes both lead to showTargets, which hides the
 * stored entities and shows formatted clones in their place. Enter puts the choice into data for
 * the command, and cleanup makes the hidden entities visible again however the jig ends.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { FormatOptions } from '#database/core/objects/properties.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'

export interface FormatPainterData {
  originEnt: DbEntity
  targetEnts: DbEntity[]
  /** The user wants to choose what is carried over; nothing is painted now. */
  setting: boolean
  /** What is carried over. */
  input: FormatOptions
}

const SOURCE = 0
const TARGETS = 1

/** More targets than these aren't shown in their new look before. */
const MAX_SHOWN = 500

const HIDDEN = 100

/** From one entity its look, onto others. What is stored keeps its record until the end; copies show the new look. */
export class FormatPainterJig extends BaseJig<FormatPainterData> {
  private originEnt?: DbEntity
  private input: FormatOptions = {}
  /** Stored entities whose copies are shown in their place. */
  private hidden = new Set<DbEntity>()
  private hovered?: DbEntity

  override onPrepare(): void {
    const { selectSet } = this.drawing
    const { model, options } = this.attrs as { model?: DbEntity; options?: FormatOptions; cmd: any }
    selectSet.removeUnOperableEntities('format')
    // An entity handed in goes before the selection. The selection is read after unsuitable
    // entities are removed and before the reset: two lines of which one can't be formatted still
    // give a source, two that can give none.
    this.originEnt = model ?? (selectSet.getSelectNum() === 1 ? selectSet.data[0] : undefined)
    this.input = options ?? {}
    // The source must not stay selected, or it would count as the first target.
    selectSet.reset()
    this.initialStage = this.originEnt ? TARGETS : SOURCE
    this.maxStage = TARGETS + 1
  }

  override get ableToEditLocked(): boolean {
    return false
  }
  /**
   * Serves for the source under the pointer as well as for targets. While no source is chosen, the
   * first condition excludes nothing.
   */
  private canFormat(entity: DbEntity): boolean {
    return entity !== this.originEnt && entity.canSelect('format') && entity.editable
  }

  override onStartStage(stage: number): void {
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setCursor('rect')
    if (stage === SOURCE) {
      this.setMessage(this.text('cmd.select.A', { A: 'noun.object.source' }))
      return
    }
    const { settingKeyword } = this
    if (settingKeyword.length)
      this.setMessage(this.text('cmd.select.AorB', { A: 'noun.object.target', B: '[]' }), settingKeyword)
    else this.setMessage(this.text('cmd.select.A', { A: 'noun.formatPainterTips' }))
    void this.acquireSelectionSet([], undefined, {
      // A click on the source is no click beside everything, which would open a window.
      filterFunction: (entity) => entity === this.originEnt || this.canFormat(entity),
      hideSelectedGripPoints: true,
    })
  }

  /** Only where a panel takes part that lets the user choose. */
  private get settingKeyword(): Keyword[] {
    const { externalUI } = this.editor.activeCmd as unknown as { externalUI?: { onEnd?(data: unknown): void } }
    if (!externalUI?.onEnd) return []
    return [{ intlId: 'noun.setting', abbreviation: 'S', handle: () => this.end(this.result(true)) }]
  }

  /**
   * Gives nothing as long as there is no source; otherwise the targets are whatever is selected at
   * that moment, possibly none.
   */
  private result(setting: boolean): FormatPainterData | undefined {
    const { originEnt, input } = this
    return originEnt && { originEnt, targetEnts: this.drawing.selectSet.data, setting, input }
  }

  // ----- what is shown -----

  private underPointer(): DbEntity | undefined {
    const { mousePos, view } = this
    const select = view.getSelectUtil().setFilterFunction((entity) => this.canFormat(entity))
    return mousePos && select.getEntityByPos(mousePos)
  }

  override onUpdate(stage: number): void {
    if (stage === TARGETS) {
      const entity = this.underPointer()
      // A locked entity under the pointer gets no preview.
      this.hovered = entity?.locked ? undefined : entity
      this.showTargets()
      return
    }
    this.acquirePoint()
    this.hovered = this.underPointer()
    // Spread after the entity's own attributes, so that the highlight replaces its color and line
    // type.
    const look = { color: DEFAULT_COLOR.previewColor, lineType: 'Continuous' }
    this.setPreviewEntity('source', this.hovered && { ...this.hovered.attrs, ...look, typeName: this.hovered.typeName })
  }

  override onSelectionChanged(): void {
    const { selectSet } = this.drawing
    // The filter lets the source through so that a click on it counts as a hit; here it is taken
    // out before the targets are shown.
    if (this.originEnt) selectSet.removeEntity(this.originEnt)
    super.onSelectionChanged(selectSet.getSelectNum())
    this.showTargets()
  }

  /**
   * Works out which entities should appear changed, then brings the view in line: those no longer
   * meant become visible, the others are hidden and replaced by fresh copies.
   */
  private showTargets(): void {
    const { originEnt, input, view, drawing, hovered } = this
    const selected = drawing.selectSet.data
    const isRemoving = view.keyShift
    // Above the limit only the entity under the pointer is shown: with 501 selected the set starts
    // empty, with 500 it holds them all. The selection itself is untouched.
    const targets = new Set(selected.length > MAX_SHOWN ? [] : selected)
    // Shows what a click would do: without Shift the hovered entity looks painted already, with
    // Shift a selected one goes back to its old look.
    if (hovered && !isRemoving) targets.add(hovered)
    else if (hovered) targets.delete(hovered)
    // Pointer moves come often, and without this test each would clone and format all targets
    // again.
    if (!originEnt || isSameSet(targets, this.hidden)) return
    const back = [...this.hidden].filter((entity) => !targets.has(entity))
    if (back.length) view.onSetModelRenderOpacity(back, 0)
    if (targets.size) view.onSetModelRenderOpacity([...targets], HIDDEN)
    this.hidden = targets
    const copies = [...targets].map((entity) => {
      const copy = entity.clone()
      // Formats the clone without the apply option that the command passes when it changes stored
      // entities.
      copy.format(originEnt, input)
      return copy
    })
    this.showCopies(copies)
  }

  private copies: DbEntity[] = []

  /** As they are: a preview of their record alone would lose what belongs to them. */
  private showCopies(copies: DbEntity[]): void {
    // The previous copies go first, or they would remain on screen beside the new ones. An empty
    // list therefore just clears them.
    if (this.copies.length) this.previews.hide(this.copies)
    for (const copy of copies) copy.status = 'preview'
    this.copies = copies
    if (copies.length) this.drawing.updateEntity(copies)
  }

  // ----- steps -----

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // A click beside everything does not leave the source stage. In the target stage clicks only
    // select, and Enter alone goes on.
    if (stage === SOURCE) return source === 'click' && this.hovered !== undefined
    return source === 'enter'
  }

  override onStopStage(stage: number): void {
    if (stage === SOURCE) {
      this.originEnt = this.hovered
      // Cleared so that the new source is not shown as a target of itself before the pointer moves
      // again.
      this.hovered = undefined
      this.setPreviewEntity('source')
    } else this.data = this.result(false)
  }

  override cleanup(): void {
    // Has to run before the set is cleared, since the set is the only record of what was hidden.
    if (this.hidden.size) this.view.onSetModelRenderOpacity([...this.hidden], 0)
    this.hidden.clear()
    this.showCopies([])
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/**
 * With equal sizes one direction is enough: sets hold no duplicates, so if each member of a is in
 * b, nothing in b is left over.
 */
const isSameSet = <T>(a: ReadonlySet<T>, b: ReadonlySet<T>) => a.size === b.size && [...a].every((one) => b.has(one))
