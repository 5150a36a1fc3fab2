import { BaseCmd } from '../framework/baseCmd.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import { BaseJig } from '../framework/stages/baseJig.ts'
import { movableView } from './viewState.ts'

/** While it runs the left button moves the view as the middle one always does. */
class MoveWindowJig extends BaseJig {
  override onPrepare(): void {
    this.maxStage = 1
    movableView(this.editor).toggleDragMode(true)
  }
  override onStartStage(): void {
    this.setCursor('moveWindow')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setIsUseSnapControls(false)
    this.setMessage(this.text('cmd.pan.drag'))
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
  override onCleanup(): void {
    movableView(this.editor).toggleDragMode(false)
  }
}

/** Moves the view by dragging. */
export default class PanCmd extends BaseCmd {
  override initJig(attrs: this['attrs']): BaseJig {
    return new MoveWindowJig(attrs)
  }
}
