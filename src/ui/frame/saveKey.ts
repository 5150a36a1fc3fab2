import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { triggerAction } from '../bars/press.ts'

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'metaKey'>

/** Also where the key has a letter of another script. */
const isSaveKey = ({ key, code, ctrlKey, shiftKey, altKey, metaKey }: KeyPress): boolean =>
  ctrlKey && !shiftKey && !altKey && !metaKey && (key.toLowerCase() === 's' || (key > '\u007f' && code === 'KeyS'))

/** Everything is saved at once, so Ctrl+S keeps a version. The browser would save the page. */
export function followSaveKey(app: VelmoraApp, page: Pick<Document, 'addEventListener'>): void {
  page.addEventListener('keydown', (event) => {
    if (!isSaveKey(event)) return
    event.preventDefault()
    const isInDialog = (event.target as Partial<Element> | null)?.closest?.('[role=dialog]')
    if (event.repeat || isInDialog || app.editor?.drawingMode !== DrawingMode.edit) return
    triggerAction(app, 'addHistoryVersion')
  })
}
