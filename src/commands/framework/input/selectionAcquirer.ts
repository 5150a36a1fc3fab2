import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { SelectUtil } from '#commands/selection/selectUtil.ts'
import { PickGesture } from '#commands/selection/pickGesture.ts'
import type { SelectionArea } from '#commands/selection/selectionArea.ts'
import { keepSuited, type LeftOut } from '#commands/selection/suited.ts'
import type { PointerLike, ViewHost } from '../host.ts'
import type { StepSource } from './vocabulary.ts'

export interface SelectionOptions {
  /** The step ends when so many are selected. */
  maxSelectionCount?: number
  onlySelectByClick?: boolean
  /** A drag after holding still gives a window too. */
  noLasso?: boolean
  /** Enter with nothing selected cancels the jig. */
  cancelWithoutSelection?: boolean
  filterFunction?(entity: DbEntity): boolean
  /** Enter with nothing selected selects everything. */
  canSelectAllByEnter?: boolean
  /** Begins with an empty selection, unless it is the first question of the command. */
  isReset?: boolean
  /** What was selected before the command doesn't answer it. */
  isAskedAnew?: boolean
  hideSelectedGripPoints?: boolean
  initModels?: readonly DbEntity[]
  customMessage?(count: number): string
}

export interface AcquiredSelection {
  selected: DbEntity[]
  isSelectAll: boolean
}

export interface SelectionHost {
  readonly view: ViewHost
  readonly maxSelectEntities: number
  readonly ableToEditLocked: boolean
  readonly needPreviewEffect: boolean
  /** Whether what is selected already belongs to the answer. */
  readonly takesSelected: boolean
  /** What the user sees of the selection so far. */
  onSelectionChanged(count: number): void
  onSelectionTooLarge(): void
  onSelectionLocked(): void
  /** Nothing that was clicked or framed suits. */
  onNothingSelected(): void
  moveToNextStepIfPossible(source: StepSource): void
  canMoveToNextStage?(stage: number, source: StepSource): boolean
}

/** Fills the selection set of the drawing for a step of a jig. */
export class SelectionAcquirer {
  options: SelectionOptions = {}
  select?: SelectUtil
  /** Where the last entity was clicked. */
  lastSelectionClickPos?: { x: number; y: number }
  private gesture?: PickGesture
  private resolve?: (result: AcquiredSelection) => void
  private target?: DbEntity[]
  private isSelectAll = false
  /** What was selected before the command is the answer. */
  isAnswered = false
  leftOut: LeftOut = []

  constructor(private readonly host: SelectionHost) {}

  private get selectSet() {
    return this.host.view.drawing.selectSet
  }

  get isActive(): boolean {
    return this.gesture !== undefined
  }
  /** Whether the next click closes a window. */
  get hasWindow(): boolean {
    return this.gesture?.isActive ?? false
  }

  /** `target` is what the selection begins with; in the end it holds what was selected. */
  acquire(
    target: DbEntity[] = [],
    candidates?: readonly DbEntity[],
    options: SelectionOptions = {},
  ): Promise<AcquiredSelection> {
    this.stop()
    const { host, selectSet } = this
    const { view } = host
    this.options = options
    this.target = target
    this.isSelectAll = false
    const further = target.filter((entity) => !selectSet.has(entity))
    if (host.takesSelected && !options.isAskedAnew) this.takeSelected(candidates ?? options.initModels)
    else if (options.isReset) selectSet.reset()
    if (!options.isReset) selectSet.addEntities(further, null, options.hideSelectedGripPoints)
    this.select = view
      .getSelectUtil()
      .setInitModels(candidates ?? options.initModels)
      .setFilterFunction((entity) => this.isAllowed(entity))
    this.gesture = new PickGesture({
      view,
      select: this.select,
      onlySelectByClick: options.onlySelectByClick,
      noLasso: options.noLasso,
      isPlain: !host.needPreviewEffect,
      isRefused: (pos) => this.isLockedAt(pos),
      onPick: (entities, area) => this.pick(entities, area),
    })
    return new Promise((resolve) => {
      this.resolve = resolve
    })
  }

  private takeSelected(candidates?: readonly DbEntity[]): void {
    const { selectSet, host, options } = this
    const { filterFunction, maxSelectionCount: max } = options
    const among = candidates && new Set(candidates)
    const suits = (entity: DbEntity) =>
      entity.selectable && entity.editable && (among?.has(entity) ?? true) && (filterFunction?.(entity) ?? true)
    // The command may have looked at it already.
    this.leftOut.push(...keepSuited(selectSet, suits, host.ableToEditLocked))
    const count = selectSet.getSelectNum()
    this.isAnswered = count > 0 && (max === undefined || count === max)
    if (max === undefined || count <= max) return
    this.leftOut.push(['tips.selected.tooMany', { C: count, max }])
    selectSet.reset()
  }

  private isAllowed(entity: DbEntity): boolean {
    return (this.host.ableToEditLocked || !entity.locked) && (this.options.filterFunction?.(entity) ?? true)
  }

  private isLockedAt(pos: Point): boolean {
    const { host, options } = this
    const isMeant = (entity: DbEntity) => entity.locked && (options.filterFunction?.(entity) ?? true)
    const isLocked = host.view.getSelectUtil().setFilterFunction(isMeant).getEntityByPos(pos) !== undefined
    if (isLocked) host.onSelectionLocked()
    return isLocked
  }

  // ----- pointer -----

  press(event: PointerLike & { timeStamp: number }): void {
    this.lastSelectionClickPos = this.host.view.getPosInViewportByEvent(event)
    this.gesture?.press(event)
  }
  move(event: PointerLike & { timeStamp: number }): void {
    this.gesture?.move(event)
  }
  release(event: PointerLike): void {
    this.gesture?.release(event)
  }
  /** Closes an open window; false when there is none. */
  closeWindow(): boolean {
    return this.gesture?.cancel() ?? false
  }

  /** With Shift held what is picked leaves the selection. */
  pick(entities: DbEntity[], area?: SelectionArea): void {
    if (!entities.length) {
      this.host.onNothingSelected()
      return
    }
    if (this.host.view.keyShift) this.selectSet.removeEntities(entities)
    else if (!this.add(entities, area)) return
    this.onChanged()
  }

  private onChanged(): void {
    const count = this.selectSet.getSelectNum()
    const { host, options } = this
    host.onSelectionChanged(count)
    if (options.maxSelectionCount ? count >= options.maxSelectionCount : host.canMoveToNextStage)
      host.moveToNextStepIfPossible('click')
  }

  /** A group comes with all that suits. Where so many are asked for, it gives only what was picked. */
  private add(entities: DbEntity[], area?: SelectionArea, isHidden = this.options.hideSelectedGripPoints): boolean {
    const { selectSet, host } = this
    const { maxSelectionCount: max } = this.options
    const fresh = entities.filter((entity) => !selectSet.has(entity))
    if (selectSet.getSelectNum() + fresh.length > host.maxSelectEntities) {
      host.onSelectionTooLarge()
      return false
    }
    const rect = area?.isRectSelect ? area.rect : null
    if (max) {
      const chosen = fresh.slice(0, max - selectSet.getSelectNum())
      selectSet.addEntitiesImp(chosen, rect, isHidden ? [] : chosen)
      return true
    }
    const known = new Set([...selectSet.data, ...fresh])
    const others = selectSet.getAllSelectEntities(fresh).filter((entity) => !known.has(entity))
    selectSet.addEntities(fresh, rect, isHidden)
    selectSet.removeEntitiesImp(others.filter((entity) => !this.isAllowed(entity)))
    return true
  }

  // ----- all, and the last ones -----

  /** Everything that may be selected in the drawing, or in the block that is being edited. */
  selectAll(): boolean {
    const { drawing } = this.host.view
    const all = (this.options.initModels ?? drawing.activeEntities).filter(
      (entity) => entity.selectable && entity.editable && this.isAllowed(entity),
    )
    if (!all.length || !this.add(all)) return false
    this.isSelectAll = true
    this.host.onSelectionChanged(this.selectSet.getSelectNum())
    return true
  }

  pickLastSelection(lastCreate = false): boolean {
    const { selectSet, host } = this
    const { drawing } = host.view
    const ids = lastCreate ? [selectSet.lastCreate ?? ''] : [...selectSet.lastSelection]
    const found = ids.flatMap((id) => {
      const entity = drawing.getObject(id) as DbEntity | undefined
      if (entity && !entity.isDestroyed()) return [entity]
      selectSet.lastSelection.delete(id)
      return []
    })
    if (!found.length) return false
    const suited = found.filter((entity) => entity.selectable && entity.editable && this.isAllowed(entity))
    if (!suited.length) host.onNothingSelected()
    else if (this.add(suited, undefined, true)) this.onChanged()
    return true
  }

  // ----- the end -----

  /** The step is over: whoever waits for the selection gets it. */
  confirm(): void {
    const selected = this.selectSet.data
    if (this.target) {
      this.target.length = 0
      for (const entity of selected) this.target.push(entity)
    }
    this.resolve?.({ selected, isSelectAll: this.isSelectAll })
    this.resolve = undefined
  }

  stop(): void {
    this.isAnswered = false
    this.gesture?.cancel()
    this.gesture = undefined
    this.resolve = undefined
    this.target = undefined
    this.options = {}
  }
}
