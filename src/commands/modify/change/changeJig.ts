/*
 * Leads through the change command: a selection first, then questions that child stages ask about
 * it. Each answer becomes an edit, a function that is run on clones for the preview and on the
 * stored models only by ChangeCmd. The child stages share their state through this jig: they read
 * the models still to do and the point, and leave their edits in pending. When a child stage ends,
 * its edits are kept and the next question is chosen, until no circle is left.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbCircle, isDbCircle } from '#database/entities/circle/circle.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseChildStageJig } from '../../framework/stages/childStageJig.ts'
import type { PrepareOptions } from '../../framework/stages/jigLife.ts'
import type { BaseChildStage } from '../../framework/stages/loopStage.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import {
  ChangeJigChildStageCircle,
  ChangeJigChildStageLine,
  ChangeJigChildStagePeculiarity,
  ChangeJigChildStagePoint,
} from './changeStages.ts'
import type { Edit } from './edits.ts'
import { SELECT } from '../../framework/stages/selectThenActJig.ts'

export interface ChangeData {
  models: DbEntity[]
  edits: Edit[]
}

const stages = {
  point: ChangeJigChildStagePoint,
  line: ChangeJigChildStageLine,
  circle: ChangeJigChildStageCircle,
  peculiarity: ChangeJigChildStagePeculiarity,
}

/** More than these are changed without being shown before. */
const MAX_SHOWN = 500

/** Changes ends of lines, radii of circles and properties. Nothing that is stored changes before the end. */
export class ChangeJig extends BaseChildStageJig<ChangeData> {
  override ownStages = 1
  /** Selected and not asked about yet. */
  selectModels: DbEntity[] = []
  /**
   * Lines that went to the point and circles that had their turn.
   */
  finalModels: DbEntity[] = []
  /** The circle whose radius is asked for. */
  currentModel?: DbCircle
  /**
   * Set by the point stage; the line and circle stages read it later.
   */
  basePos?: Point
  /** What the present question would change. */
  pending: Edit[] = []
  /**
   * The whole selection, for the preview and the commit, while selectModels shrinks.
   */
  private models: DbEntity[] = []
  /**
   * Answered edits in the order they were given; a later one wins over an earlier one for the same
   * attribute.
   */
  private readonly edits: Edit[] = []

  get circles(): DbCircle[] {
    return this.selectModels.filter(isDbCircle)
  }

  override prepare(options: PrepareOptions = {}): void {
    const { selectSet } = this.drawing
    selectSet.removeUnOperableEntities('change')
    // A selection made before the command skips the selecting stage, unless the options name
    // another stage to begin with.
    super.prepare({ initialStage: selectSet.getSelectNum() ? SELECT + 1 : SELECT, ...options })
  }

  override onPrepare({ initialStage }: PrepareOptions): void {
    // The selecting stage doesn't run then, so its end can't take the selection over.
    if (initialStage) this.takeSelection()
  }

  private takeSelection(): void {
    this.models = this.drawing.selectSet.data
    this.selectModels = [...this.models]
    this.associatedDimensions.collect(this.models)
    this.changeStage('point')
  }

  override onStartStage(stage: number, repeat?: boolean): void {
    if (stage !== SELECT) {
      this.setCursor('cross')
      super.onStartStage(stage, repeat)
      return
    }
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('help.selectObjects.default'))
    void this.acquireSelectionSet([], undefined, { cancelWithoutSelection: true, hideSelectedGripPoints: true })
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // A click only adds to the selection; Enter ends it.
    return stage !== SELECT ? super.canMoveToNextStage(stage, source) : source === 'enter'
  }

  override onStopStage(stage: number): void {
    if (stage === SELECT) this.takeSelection()
    else super.onStopStage(stage)
  }

  createChildStage(type: string): BaseChildStage {
    return new stages[type as keyof typeof stages](this, this.view, this.intl, {
      onEndStage: () => this.goOnAfter(type),
      onChangeStage: (next) => this.changeStage(next),
    })
  }

  /** After the point lines go to it, then each circle has its turn. */
  private goOnAfter(type: string): void {
    // For a line and two circles the order is point, line, first circle, second circle, finish.
    // The point stage itself leaves nothing pending here.
    this.keepPending()
    const done = type === 'line' ? this.selectModels.filter(isDbLine) : (this.currentModel ?? [])
    this.finalModels = this.finalModels.concat(done)
    const isDone = new Set(this.finalModels)
    this.selectModels = this.selectModels.filter((model) => !isDone.has(model))
    if (type === 'point' && this.selectModels.some(isDbLine)) {
      this.changeStage('line')
      return
    }
    this.currentModel = this.circles[0]
    // The circle in turn leaves the list, so that circles[0] is the next one afterwards.
    this.selectModels = this.selectModels.filter((model) => model !== this.currentModel)
    if (this.currentModel) this.changeStage('circle')
    else this.finish()
  }

  keepPending(): void {
    this.edits.push(...this.pending)
    // Emptied, or the next question would keep the same edits again.
    this.pending = []
  }

  /** With one that only the pointer suggests. */
  showChanges(...suggested: Edit[]): void {
    const edits = [...this.edits, ...this.pending, ...suggested]
    // Without edits the list is empty, which takes an earlier preview away.
    const shown = this.models.slice(0, edits.length ? MAX_SHOWN : 0).map((origin) => {
      const copy = origin.clone()
      // The origin goes along because an edit for one circle can't recognise its clone.
      for (const edit of edits) edit(copy, origin)
      return { lineType: 'Continuous', ...copy.attrs, typeName: copy.typeName }
    })
    this.setPreviewEntities('changes', shown)
  }

  finish(): void {
    // Without edits the command gets no data and commits nothing.
    this.end(this.edits.length ? { models: this.models, edits: this.edits } : undefined)
  }

  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
