import { shortcutLetter } from '#common/page/typing.ts'
import type { FileView } from '../../viewer/fileView.ts'

/** A box that was ticked keeps the focus, and has nothing of its own to take back. */
const WRITES = 'input:not([type=checkbox], [type=radio], [type=range]), textarea, [contenteditable]'

/** Ctrl+Z and Ctrl+Y go through what was hidden and shown, unless somebody is writing. */
export function listenForUndo({ sceneView, viewerStore }: FileView): (() => void) | undefined {
  const page = sceneView.canvas?.ownerDocument
  if (!page) return undefined
  const listener = (event: KeyboardEvent) => {
    const key = shortcutLetter(event)
    if ((key !== 'z' && key !== 'y') || page.activeElement?.matches(WRITES)) return
    event.preventDefault()
    if (key === 'y' || event.shiftKey) viewerStore.getCommandManager.redo()
    else viewerStore.getCommandManager.undo()
  }
  page.addEventListener('keydown', listener)
  return () => page.removeEventListener('keydown', listener)
}
