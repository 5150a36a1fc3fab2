import { BaseCmd } from '../framework/baseCmd.ts'
import { movableView, type ViewState, viewState } from './viewState.ts'
import { recordOperationPatches, type ZoomResult } from './zoom.ts'
import { ZoomJig } from './zoomJig.ts'

/** Shows another part of the drawing, or more of it. The view before comes back with undo. */
export default class ZoomCmd extends BaseCmd<ZoomResult> {
  override clearPreviewWhenEnded = true
  private before?: ViewState

  override initJig(attrs: this['attrs']): ZoomJig {
    this.before = viewState(movableView(this.editor))
    return new ZoomJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(result?: ZoomResult): void {
    if (!result || !this.before) return
    recordOperationPatches(this.drawing, movableView(this.editor), this.before, result)
    this.editor.viewHistory?.settle()
  }
}
