import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { keepSuited } from '#commands/selection/suited.ts'
import { withPassives } from '../withPassives.ts'
import { BaseJig } from './baseJig.ts'
import type { PrepareOptions } from './jigLife.ts'
import type { SelectionOptions } from '../input/selectionAcquirer.ts'
import { JigAcquireInputMode, type StepSource } from '../input/vocabulary.ts'

/** The stage in which a command asks for what it works on. The others have names of their own and begin behind it. */
export const SELECT = 0

/**
 * The first stage selects what a command works on, the following ones ask what to do with it. What is selected before the
 * command starts is taken, and that stage left out.
 */
export abstract class BaseSelectThenActJig<D = any> extends BaseJig<D> {
  /** What the entities have to allow, such as "move". */
  abstract readonly operation: string
  selectionOptions: SelectionOptions = {}

  /** Whether what sits on the selection goes along, as when it is moved. */
  protected readonly takesPassives: boolean = false

  /** What the command works on; a list of its own, complete when the selecting is over. */
  selected: DbEntity[] = []
  private endWatch?: () => void

  /** Beyond what the entity says of itself. */
  canOperate(entity: DbEntity): boolean {
    return entity.canSelect(this.operation)
  }

  override prepare(options: PrepareOptions = {}): void {
    const { selectSet } = this.drawing
    this.selection.leftOut = keepSuited(
      selectSet,
      (entity) => entity.canSelect(this.operation) && this.canOperate(entity),
    )
    super.prepare({ initialStage: selectSet.getSelectNum() ? SELECT + 1 : SELECT, ...options })
    if (this.initialStage !== SELECT) this.takeSelection()
  }

  /** Again under the name of another command when this one leaves copies in place of what is selected. */
  protected takeSelection(source = `${this.attrs.cmdName}Cmd`): void {
    const { data } = this.drawing.selectSet
    this.selected = this.takesPassives ? withPassives(data, source) : data
    this.endWatch?.()
    this.endWatch = this.drawing.events.onDestroyEntity.addEventListener(() => this.onErased())
    this.onSelected(this.selected)
  }

  /** A colleague may erase what the command works on. */
  private onErased(): void {
    const { selected } = this
    if (!this.isRunning || !selected.length || !selected.every((entity) => entity.isDestroyed())) return
    tell('tips.selectionErased', {}, 'warning')
    this.cancel()
  }

  override cleanup(): void {
    this.endWatch?.()
    super.cleanup()
  }

  /** The selection is complete. */
  onSelected(_entities: DbEntity[]): void {}
  onStartAct(_stage: number, _repeat?: boolean): void {}
  onStopAct(_stage: number): void {}

  override onStartStage(stage: number, repeat?: boolean): void {
    if (stage !== SELECT) {
      this.setCursor('rectCross0')
      this.onStartAct(stage, repeat)
      return
    }
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('help.selectObjects.default'))
    void this.acquireSelectionSet(this.drawing.selectSet.data, undefined, {
      filterFunction: (entity) => this.canOperate(entity),
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
      ...this.selectionOptions,
    })
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT) return source === 'enter'
    // What merely follows the pointer is no answer.
    return this.acquireInputMode !== JigAcquireInputMode.Point || Boolean(this.nextPos || this.values.typed)
  }

  override onStopStage(stage: number): void {
    if (stage === SELECT) this.takeSelection()
    else this.onStopAct(stage)
  }
}

/** Ends with what is selected, and asks only when nothing is. */
export abstract class SelectionJig extends BaseSelectThenActJig<{ entities: DbEntity[] }> {
  override onPrepare(): void {
    this.maxStage = SELECT + 1
  }
  override onSelected(entities: DbEntity[]): void {
    this.data = { entities }
    if (this.initialStage !== SELECT) this.end(this.data)
  }
}
