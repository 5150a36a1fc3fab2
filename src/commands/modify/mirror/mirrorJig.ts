import type { DbEntity } from '#database/core/objects/entity.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import { applyMotions } from '../../framework/previews/motion.ts'
import { BaseSelectThenActJig, SELECT } from '../../framework/stages/selectThenActJig.ts'
import { yesNoKeywords } from '../../framework/switchMode.ts'
import { ChangedCopies, MAX_CHANGED_COPIES } from '../changedCopies.ts'

export interface MirrorData {
  models: DbEntity[]
  line: [Point, Point]
  keepsOriginals: boolean
}

const Ask = { first: 1, second: 2, keep: 3 } as const

/** What to mirror, two points of the line, and whether the originals stay. */
export class MirrorJig extends BaseSelectThenActJig<MirrorData> {
  readonly operation = 'mirror'
  private line?: [Point, Point]
  private readonly readable = new ChangedCopies(this.drawing)

  override onPrepare(): void {
    this.maxStage = Ask.keep + 1
  }

  /** A matrix would show texts as in a mirror. */
  override onSelected(entities: DbEntity[]): void {
    const readable = entities.filter(isRead)
    const isShownAnew = readable.length <= MAX_CHANGED_COPIES
    this.readable.setSources(isShownAnew ? readable : [])
    this.modelContainer.setChildren(isShownAnew ? entities.filter((entity) => !isRead(entity)) : entities)
  }

  override onStartAct(stage: number): void {
    if (stage !== Ask.keep) {
      const noun = stage === Ask.first ? 'cmd.mirror.firstPoint' : 'cmd.mirror.secondPoint'
      this.setMessage(this.text('cmd.specify.A', { A: noun }))
      return
    }
    this.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true })
    this.setMessage(
      this.text('cmd.mirror.keep'),
      yesNoKeywords((keeps) => this.finish(keeps), true),
    )
  }

  override onUpdate(stage: number): void {
    if (stage === SELECT || stage === Ask.keep) return
    const point = this.acquirePoint()?.point
    if (!point || stage !== Ask.second || !this.startPos || samePoint(point, this.startPos)) return
    this.line = [this.startPos, point]
    const motions = [{ mirror: this.line }]
    this.modelContainer.show(motions)
    this.readable.show((copy) => applyMotions(copy, motions))
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // One point twice is no line.
    return super.canMoveToNextStage(stage, source) && (stage !== Ask.second || this.line !== undefined)
  }

  override onStopAct(stage: number): void {
    if (stage === Ask.first) this.startPos = this.acquirePoint()?.point
    else if (stage === Ask.second) this.startPos = undefined
  }

  override onEnterEmpty(): void {
    if (this.currentStage === Ask.keep) this.finish(true)
    else super.onEnterEmpty()
  }

  private finish(keepsOriginals: boolean): void {
    if (this.line) this.end({ models: this.selected, line: this.line, keepsOriginals })
  }

  /** The result holds a list of its own. */
  override cleanup(): void {
    this.readable.clear()
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Walls and runs without texts. A copy that is only shown would look for its neighbours and find those of the original. */
const isPlainRun = (entity: DbEntity): boolean =>
  isParametric(entity) && entity.dependsOnNeighbours === true && !entity.entities().some(({ isText }) => isText)

/** Whether it shows something that stays readable, such as the texts of a title. */
const isRead = (entity: DbEntity): boolean =>
  entity.isText ||
  entity.isDimension ||
  entity.childEntities().length > 0 ||
  (isParametric(entity) && !isPlainRun(entity))
