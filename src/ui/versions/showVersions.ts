import { tell } from '#common/program/notify.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

export const VERSION_PANEL = 'HISTORY_VERSION_LIST'
export const SAVE_VERSION = 'NEW_HISTORY_DIALOG'

/** Whether versions can be saved or looked at now; otherwise the user is told why not. */
function isFree({ drawing }: VelmoraEditor2d): boolean {
  if (!drawing.editingBlockRef) return true
  tell('noun.version.exitBlockEditingFirst', {}, 'warning')
  return false
}

export function showHistoryVersion(editor: VelmoraEditor2d): void {
  if (isFree(editor)) editor.dialogs?.showPanel(VERSION_PANEL, {})
}

export function addHistoryVersion(editor: VelmoraEditor2d): void {
  if (!editor.drawingCanEdit) tell('tips.onlyReading')
  else if (isFree(editor)) editor.dialogs?.showDialog(SAVE_VERSION, {})
}
