import { shortcutLetter } from '#common/page/typing.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { triggerAction } from '../bars/press.ts'

/** Everything is saved at once, so Ctrl+S keeps a version. The browser would save the page. */
export function followSaveKey(app: VelmoraApp, page: Pick<Document, 'addEventListener'>): void {
  page.addEventListener('keydown', (event) => {
    if (shortcutLetter(event) !== 's' || event.shiftKey) return
    event.preventDefault()
    const isInDialog = (event.target as Partial<Element> | null)?.closest?.('[role=dialog]')
    if (event.repeat || isInDialog || app.editor?.drawingMode !== DrawingMode.edit) return
    triggerAction(app, 'addHistoryVersion')
  })
}
