import type { DbEntity } from '#database/core/objects/entity.ts'
import { EmptyCmd } from '../../framework/baseCmd.ts'
import type { EditorHost } from '../../framework/host.ts'

/** Whoever goes on typing while the server answers keeps the keyboard. */
function leaveInput({ activeCmd, inputViewController: input }: EditorHost): void {
  if (!activeCmd && !input.acquireString()) input.inputBlur()
}

type WithRelations = DbEntity & { rerenderRelateEntities?(): DbEntity[] | undefined }

/** Takes the last step back. */
export class UndoCmd extends EmptyCmd {
  override onEnd(): void {
    const { drawing, editor } = this
    const step = drawing.operationHistory.actions.at(-1)
    void editor.commitUndo(() => leaveInput(editor))
    // What depends on changed objects looks different too.
    const changed = step?.undoPatches.flatMap(({ payload }) => drawing.getObject(payload.id) ?? []) ?? []
    const related = new Set((changed as WithRelations[]).flatMap((entity) => entity.rerenderRelateEntities?.() ?? []))
    if (related.size) drawing.updateEntity([...related])
  }
}

/** Does again what was taken back. */
export class RedoCmd extends EmptyCmd {
  override onEnd(): void {
    const { editor } = this
    void editor.commitRedo(() => leaveInput(editor))
  }
}
