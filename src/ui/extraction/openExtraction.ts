/*
 * Opens the extraction panel with a fresh engine for the editor's view and disposes of that engine
 * when the dialog reports that it closed. An editor without dialogs gets neither.
 */
import { tell } from '#common/program/notify.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { DimensionExtractEngine } from './extraction.ts'
import { EXTRACTION } from './keys.ts'

export interface ExtractionInputs {
  editor: VelmoraEditor2d
  engine: DimensionExtractEngine
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    DIMENSION_EXTRACT_DIALOG: ExtractionInputs
  }
}

/** Opens the list of an editor's dimensions, a new one in place of an open one. */
export function triggerCreateDimensionExtract(editor?: VelmoraEditor2d): void {
  if (!editor?.dialogs) return
  editor.dialogs.closeDialog(EXTRACTION)
  const engine = new DimensionExtractEngine(editor.drawingView)
  // Finding no rows is only told; the panel opens all the same.
  if (!engine.rows.length) tell('tips.dimensionExtract.nothing', {}, 'info')
  editor.dialogs.showDialog(EXTRACTION, { editor, engine }, (event) => {
    if (event === 'closed') engine.dispose()
  })
}
