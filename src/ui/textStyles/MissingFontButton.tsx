/*
 * Shows a button while the drawing names fonts that are absent, and opens the dialog that replaces
 * them. The outer component waits for an editor; the inner one recomputes the list after commits
 * and text style updates, and hands the dialog functions already tied to the drawing and its view.
 */
import { useMemo } from 'react'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { anyOf, useEditor, useEventCount, useKit, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { absentFontList, focusFont, replaceAllFont } from './missingFonts.ts'
import { getTextPreviewUrlByFontName } from './textPreview.ts'

function Sign({ editor }: { editor: VelmoraEditor2d }) {
  const text = useText()
  const { dialogs } = useKit()
  const { drawing, drawingView: view } = editor
  // Kept for as long as the drawing stays the same, so that a render doesn't make a new event
  // source to listen to.
  const changed = useMemo(() => anyOf(drawing.events.onCompleteCommit, drawing.events.onTextStyleUpdate), [drawing])
  const version = useEventCount(changed)
  // biome-ignore lint/correctness/useExhaustiveDependencies: styles and texts change in place
  const missing = useMemo(() => absentFontList(drawing), [drawing, version])
  // Has to stay below the hooks, which React needs in the same order on each render.
  if (!missing.length) return null
  const handleClick = () =>
    dialogs.showDialog('replace-font-dialog', {
      absentFontList: missing,
      replaceAllFont: (replacements) => replaceAllFont(drawing, view, replacements),
      onFocusFont: (name) => focusFont(drawing, view, name),
      getTextPreviewUrlByFontName: (font, bigFont) => getTextPreviewUrlByFontName(drawing, font, bigFont),
    })
  const name = text('missingFonts.hint', { count: missing.length })
  return (
    <button type="button" className="missing-font-button" aria-label={name} title={name} onClick={handleClick}>
      <Icon name="missingFonts" size={16} />
    </button>
  )
}

/** There only while the drawing names fonts that nobody offers. */
export default function MissingFontButton() {
  const editor = useEditor()
  // The id as key mounts a fresh Sign for another drawing, so no state is carried over.
  return editor && <Sign key={editor.drawing.id} editor={editor} />
}
