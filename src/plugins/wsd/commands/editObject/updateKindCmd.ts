/*
 * Finds the matching symbol when an edit changes an object's type, then passes the edit on to the
 * general field editor.
 */
import { tell } from '#common/program/notify.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import EditFieldsCmd from '../../../shared/objects/editFieldsCmd.ts'
import type { ObjectEdit } from '../../../shared/objects/editObject.ts'

/** Another kind has another symbol, which the drawing may not have yet. */
export abstract class UpdateKindCmd extends EditFieldsCmd {
  protected abstract symbolOf(type: unknown): Promise<string | undefined>

  override async onEnd(edit?: ObjectEdit): Promise<unknown> {
    const { type, symbolId: chosen } = edit?.changes ?? {}
    if (!edit || !type || chosen) return super.onEnd(edit)
    const symbolId = await this.symbolOf(type).catch(() => undefined)
    // A failed search counts as none found. The whole edit is dropped, its other changes too, so
    // no type is stored with another type's symbol.
    if (!symbolId) {
      tell('symbolLibrary.failed', {}, 'warning')
      return undefined
    }
    await loadSymbols(this.drawing, [symbolId]).catch(() => undefined)
    return super.onEnd({ ...edit, changes: { ...edit.changes, symbolId } })
  }
}
