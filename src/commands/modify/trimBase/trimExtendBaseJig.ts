import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import { DRAG_DISTANCE } from '../../selection/pickGesture.ts'
import { entitiesIn } from '../../snap/candidates.ts'
import { Boundaries } from './boundaries.ts'
import { type Change, extension, isTrimmable, trimming } from './changes.ts'

/** Where an entity was pointed at, and what comes of it. */
interface Target {
  places: Point[]
  change?: Change
}

/** A line drawn across curves; every curve that it crosses is a target. */
interface Fence {
  points: Point[]
  /** Where the button went down, in the window, until it comes up. */
  pressedAt?: Point
  /** Drawn with the button held, it follows the pointer; else it is one straight line to the pointer. */
  isFree: boolean
}

/** First the edges are chosen, then pick follows pick. */
const EDGES = 0
const PICK = 1

/**
 * Trims and extends, pick after pick, until Enter. Each pick is a step of its own. While Shift is held, trimming turns
 * into extending and back.
 */
export abstract class TrimExtendBaseJig extends BaseJig<void> {
  abstract readonly isExtend: boolean
  /** Where the mode is kept from one time to the next. */
  abstract readonly modeKey: string
  /** What boundaries are called. */
  abstract readonly edgesId: string
  abstract readonly pickMessage: string
  abstract readonly modeMessage: string

  readonly boundaries = new Boundaries(this.view)
  /** Everything in view is a boundary; none have to be chosen. */
  quickMode = true
  needExtend = false
  private readonly targets = new Map<DbEntity, Target>()
  private fence?: Fence
  private shown = ''
  /** Steps of this run that can be taken back, and taken back ones. */
  done = 0
  undone = 0
  private stepping?: Promise<void>

  get isExtending(): boolean {
    return this.isExtend !== this.view.keyShift
  }

  /** Selecting everything must stay possible. */
  private get canSelectAll(): boolean {
    return this.drawing.activeEntities.length < this.maxSelectEntities
  }

  // ----- boundaries -----

  /** Chosen before the command started. */
  protected abstract getInitialBoundaries(): DbEntity[]

  override onPrepare(): void {
    const { selectSet } = this.drawing
    this.quickMode = this.canSelectAll && lastUsed.get<boolean>(this.modeKey, true)
    selectSet.removeUnOperableEntities('trim')
    const chosen = this.getInitialBoundaries()
    this.useBoundaries(chosen)
    this.initialStage = this.quickMode || chosen.length ? PICK : EDGES
  }

  /** None stand for everything. */
  private useBoundaries(chosen: readonly DbEntity[]): void {
    const { selectSet } = this.drawing
    selectSet.reset()
    if (chosen.length) selectSet.addEntities(chosen, null, true)
    this.boundaries.choose(chosen.length ? chosen : undefined)
  }

  private setQuickMode(on: boolean): void {
    this.quickMode = on
    lastUsed.set(this.modeKey, on)
    if (on) {
      this.useBoundaries([])
      this.needExtend &&= this.canAskEdge
    }
    // Whoever is picking already goes on; the choice of edges comes with the next start.
    this.resetStage(on ? PICK : this.currentStage)
  }

  // ----- prompts -----

  override onStartStage(stage: number): void {
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setCursor('rect')
    if (stage !== EDGES) {
      this.restoreCommandLineMessage()
      return
    }
    if (this.canSelectAll)
      this.setMessage(
        this.text('cmd.select.Aor', { A: this.edgesId }),
        [this.getModeKeyword()],
        this.text('noun.selectAll'),
      )
    else this.setMessage(this.text('cmd.select.A', { A: this.edgesId }))
    void this.acquireSelectionSet(this.drawing.selectSet.data, undefined, { hideSelectedGripPoints: true })
  }

  getRestoreMessage(): string {
    return this.text(this.pickMessage, { A: '[]' })
  }

  /** The prompt of the picking. */
  private restoreCommandLineMessage(): void {
    const undo = { intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.editor.activeCmd?.undo?.() }
    const edge = { intlId: 'noun.edge', abbreviation: 'E', handle: () => this.askEdge() }
    const keywords = [...(this.canAskEdge ? [edge] : []), this.getModeKeyword(), ...(this.done ? [undo] : [])]
    this.setMessage(this.getRestoreMessage(), keywords)
  }

  /** Where everything cuts, edges that went on beyond their ends would cut at places without a line. */
  private get canAskEdge(): boolean {
    return this.isExtend || !this.quickMode
  }

  getModeKeyword(): Keyword {
    return { intlId: 'cmd.trim.mode', abbreviation: 'O', handle: () => this.askMode() }
  }

  private askMode(): void {
    const option = (intlId: string, abbreviation: string, isQuick: boolean): Keyword => ({
      intlId,
      abbreviation,
      isDefault: isQuick === this.quickMode,
      handle: () => this.setQuickMode(isQuick),
    })
    const options = [option('cmd.trim.quick', 'Q', true), option('cmd.trim.standard', 'S', false)]
    this.setMessage(this.text(this.modeMessage), options)
  }

  private askEdge(): void {
    const option = (intlId: string, abbreviation: string, on: boolean): Keyword => ({
      intlId,
      abbreviation,
      isDefault: on === this.needExtend,
      handle: () => {
        this.needExtend = on
        this.resetStage()
      },
    })
    const options = [option('noun.extend', 'E', true), option('noun.notExtend', 'N', false)]
    this.setMessage(this.text('cmd.extend.A: B', { A: 'noun.inputHiddenEdgeExtensionMode', B: '[]' }), options)
  }

  // ----- what is pointed at -----

  private mayChange(entity: DbEntity): boolean {
    return !entity.locked && this.canChange(entity)
  }
  private canChange(entity: DbEntity): boolean {
    if (!entity.selectable) return false
    return this.isExtending ? entity.canSelect('extend') : entity.canSelect('trim') && isTrimmable(entity)
  }

  /** Curves come before the areas on which they lie. */
  getTargetUnderCursor(pos: Point): DbEntity | undefined {
    const found = this.view
      .getSelectUtil()
      .setFilterFunction((entity) => this.mayChange(entity))
      .getEntitiesByPos(pos)
    return found.find(({ typeName }) => typeName !== ObjectNameEnum.Hatch) ?? found[0]
  }

  /** How far beside a curve one may point. */
  getTol(pos: Point): number {
    return this.view.getSelectRect(pos, this.view.getTransformInActiveViewport()).width
  }

  private aim(target: DbEntity, pos: Point): void {
    const place = target.getNearest(pos, this.getTol(pos))?.snapPos ?? pos
    const known = this.targets.get(target)
    if (!known) this.targets.set(target, { places: [place] })
    else if (!known.places.some((p) => samePoint(p, place)))
      this.targets.set(target, { places: [...known.places, place] })
  }

  /** Aims at all that the last stretch of the fence crosses. */
  private aimAlong(from: Point, to: Point): void {
    const { drawing } = this
    const dataArray = itemsThrough([from, to])
    const stretch = drawing.createPreviewEntity(ObjectNameEnum.PolylinePlus, { dataArray, closed: false })
    for (const entity of entitiesIn(drawing, countPointsBbox([from, to]))) {
      if (!this.mayChange(entity)) continue
      for (const { x, y } of entity.intersectWith(stretch)) this.aim(entity, { x, y })
    }
  }

  // ----- what comes of it -----

  private get changes(): Change[] {
    const { boundaries, needExtend, quickMode } = this
    const options = { boundaries, needExtend, quickMode: quickMode && boundaries.isEverything }
    const find = this.isExtending ? extension : trimming
    return [...this.targets].flatMap(([entity, target]) => {
      target.change ??= find(entity, target.places, options)
      return target.change ?? []
    })
  }

  private updatePreview(): void {
    const { changes } = this
    const key = `${this.isExtending} ${changes.map((change) => change.key).join(' / ')}`
    if (key === this.shown) return
    this.shown = key
    // What goes fades.
    const look = { color: this.isExtending ? DEFAULT_COLOR.previewColor : GOING, lineType: 'Continuous' }
    const previews = changes
      .flatMap((change) => change.preview())
      .map(({ typeName, attrs }) => ({ ...attrs, typeName, ...look }))
    this.setPreviewEntities('changes', previews)
  }

  private destroyPreviews(): void {
    this.targets.clear()
    this.fence = undefined
    this.setPreviewEntity('fence')
    this.updatePreview()
  }

  override onUpdate(stage: number): void {
    if (stage === EDGES) return
    const pos = this.acquirePoint()?.point
    if (!pos) return
    if (this.fence) this.drawFence(this.fence, pos)
    else {
      this.targets.clear()
      const target = this.getTargetUnderCursor(pos)
      if (target) this.aim(target, pos)
    }
    this.updatePreview()
  }

  private drawFence(fence: Fence, pos: Point): void {
    if (!fence.isFree) {
      this.targets.clear()
      fence.points = [fence.points[0], pos]
    } else fence.points.push(pos)
    const [from, to] = fence.points.slice(-2)
    if (samePoint(from, to)) return
    this.aimAlong(from, to)
    this.setPreviewEntity('fence', {
      typeName: ObjectNameEnum.PolylinePlus,
      dataArray: itemsThrough(fence.points),
      closed: false,
      lineType: 'DASHED',
    })
  }

  /** Shift was pressed or released. */
  override onShift(released: boolean): void {
    super.onShift(released)
    this.recompute()
  }

  /** What is aimed at stays, but something else comes of it. */
  recompute(): void {
    if (!this.isRunning || this.currentStage === EDGES) return
    for (const [entity, target] of this.targets)
      if (entity.isDestroyed()) this.targets.delete(entity)
      else target.change = undefined
    if (this.fence) this.updatePreview()
    else this.update()
  }

  // ----- picking -----

  /** Why the curve under the pointer doesn't become longer. */
  private get obstacle(): string | undefined {
    const pos = this.acquirePoint()?.point
    if (!pos || !this.isExtending || this.fence || this.stepping) return undefined
    if (this.targets.size) return this.changes.length ? undefined : 'cmd.extend.nothing'
    const found = this.view.getSelectUtil().getEntitiesByPos(pos)
    return found.some((entity) => isDbCurve(entity) && !entity.locked) ? 'cmd.extend.unsuitable' : undefined
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // No fence begins on what is locked.
    const obstacle = stage !== EDGES && source === 'click' && this.obstacle
    if (obstacle) {
      this.setHint(this.text(obstacle))
      return false
    }
    if (stage !== EDGES)
      return Boolean(this.fence || this.targets.size) || !this.isLockedAt((entity) => this.canChange(entity))
    return source === 'enter' && (this.canSelectAll || this.drawing.selectSet.getSelectNum() > 0)
  }

  override onStopStage(stage: number): void {
    if (stage === EDGES) this.useBoundaries(this.drawing.selectSet.data)
    else this.selectTrimData()
  }

  private selectTrimData(): void {
    const pos = this.acquirePoint()?.point
    if (!pos) return
    this.clickTrimData(pos)
    if (this.targets.size || this.fence) this.submitData()
    else this.fence = { points: [pos], isFree: false }
  }

  /** What lies under the pointer comes before all that a fence has crossed. */
  private clickTrimData(pos: Point): void {
    const target = this.getTargetUnderCursor(pos)
    if (!target) return
    this.destroyPreviews()
    this.aim(target, pos)
  }

  override leftPress(event: PointerEvent): void {
    super.leftPress(event)
    if (this.fence) this.fence.pressedAt = { x: event.clientX, y: event.clientY }
  }

  override onMouseMove(event: PointerEvent): void {
    const { fence } = this
    const { pressedAt } = fence ?? {}
    if (fence && pressedAt && distance(pressedAt, { x: event.clientX, y: event.clientY }) > DRAG_DISTANCE)
      fence.isFree = true
    super.onMouseMove(event)
  }

  /** The end of a drag takes what the fence has crossed; after a click the fence waits for the second one. */
  override leftRelease(event: PointerEvent): void {
    const { fence } = this
    if (fence) fence.pressedAt = undefined
    if (!fence?.isFree) {
      super.leftRelease(event)
      return
    }
    this.submitData()
    this.resetStage()
  }

  /** One batch for everything that is aimed at. The command goes on. */
  private submitData(): void {
    if (this.stepping) {
      const aimed = [...this.targets]
      this.destroyPreviews()
      void this.stepping.then(() => {
        this.targets.clear()
        for (const [entity, { places }] of aimed) if (!entity.isDestroyed()) this.targets.set(entity, { places })
        this.submitData()
      })
      return
    }
    const { changes, boundaries } = this
    const models = [...this.targets].flatMap(([entity, { change }]) => (change ? entity : []))
    const name = this.isExtending ? 'ExtendCmd' : 'TrimCmd'
    this.destroyPreviews()
    if (!models.length) return
    const made: DbEntity[] = []
    const committed = commitChanges(this, name, models, (transaction) => {
      changes.forEach((change, i) => {
        const pieces = change.apply(transaction)
        boundaries.replace(models[i], pieces)
        made.push(...pieces)
      })
    })
    if (this.isRunning && !boundaries.isEverything)
      this.drawing.selectSet.addEntities(
        made.filter((piece) => boundaries.has(piece)),
        null,
        true,
      )
    this.done++
    this.undone = 0
    void committed.then((accepted) => {
      if (!accepted) this.done = Math.max(0, this.done - 1)
    })
  }

  // ----- the end -----

  override onEnterEmpty(source?: StepSource): void {
    if (this.currentStage === EDGES) super.onEnterEmpty(source)
    else this.end()
  }

  /** A fence is given up alone. */
  override onEsc(): void {
    if (!this.fence) {
      this.cancel()
      return
    }
    this.destroyPreviews()
    this.update()
  }

  /** A step is taken back or done again. What is picked meanwhile is cut when it looks as it will. */
  follow(step: Promise<unknown>): void {
    this.destroyPreviews()
    this.resetStage()
    const stepping = step
      .catch(() => undefined)
      .then(() => {
        if (this.stepping === stepping) this.stepping = undefined
        this.recompute()
      })
    this.stepping = stepping
  }

  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

const GOING = '#808080'
