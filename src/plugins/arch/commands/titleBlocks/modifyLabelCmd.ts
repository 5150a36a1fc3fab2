import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { EmptyJig } from '#commands/framework/panels/panelJigs.ts'
import type { DbFrame } from '#database/entities/block/reference.ts'
import { type FrameText, framesOf, writeFrameTexts } from './frameTexts.ts'

export interface LabelEdit {
  /** Those that get a list of texts, in the order of the lists. */
  frames: readonly DbFrame[]
  annos: readonly Omit<FrameText, 'value'>[][]
}

class ModifyLabelJig extends EmptyJig<LabelEdit> {
  override onStartStage(): void {
    super.onStartStage()
    this.setMessage(this.text('arch.label.fillIn'))
  }
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/** Fills the texts of many title blocks in one step. */
export default class ModifyLabelCmd extends BaseCmd<LabelEdit> {
  override initJig(attrs: this['attrs']) {
    return new ModifyLabelJig(attrs)
  }
  override onEnd(edit?: LabelEdit): Promise<unknown> | undefined {
    if (!edit) return undefined
    const { drawing } = this
    // A colleague may have erased some, or changed them: they are asked for anew.
    const stored = new Map(framesOf(drawing).map((frame) => [frame.selId, frame]))
    const changes = edit.frames.flatMap(({ selId }, i) => {
      const frame = stored.get(selId)
      return frame ? [{ frame, texts: edit.annos[i] }] : []
    })
    const models = changes.flatMap(({ frame }) => [frame, ...frame.annotations()])
    const committed = commitChanges(this, 'ModifyLabelCmd', models, (transaction) => {
      for (const { frame, texts } of changes) writeFrameTexts(transaction, frame, texts)
    })
    for (const { frame } of changes) frame.clearCaches()
    drawing.updateEntity(changes.map(({ frame }) => frame))
    return committed
  }
}
