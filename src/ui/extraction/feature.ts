/*
 * Declares the extraction feature: panels keyed by dialog name, an action, a toolbar tool, an icon
 * and messages. The tool names the action, which loads the opener when it runs and hands it the
 * editor. Mounting returns a function that closes the list panel.
 */
import { feature } from '#common/feature.ts'
import { messages } from './messages.ts'
import { EXPORT, EXTRACTION, TEMPLATES } from './keys.ts'

export default feature({
  panels: {
    // Each panel sits behind a dynamic import, so its code is requested only when the loader is
    // called.
    [EXTRACTION]: () => import('./ExtractionPanel.tsx'),
    [EXPORT]: () => import('./excel/ExportDialog.tsx'),
    [TEMPLATES]: () => import('./excel/TemplateDialog.tsx'),
    'tolerance-template-dialog': () => import('./ToleranceDialog.tsx'),
    'key-dimension-config-dialog': () => import('./keySymbols/KeySymbolDialog.tsx'),
    'numberE-edit-dialog': () => import('./StartNumberDialog.tsx'),
  },
  actions: {
    async dimensionExtract(editor) {
      const { triggerCreateDimensionExtract } = await import('./openExtraction.ts')
      triggerCreateDimensionExtract(editor)
    },
  },
  // The list speaks of the drawing that is shown.
  mount: (editor) => () => editor.dialogs?.closeDialog(EXTRACTION),
  tools: [
    {
      place: 'annotate.dimension',
      item: {
        key: 'DimensionExtract',
        icon: 'dimensionExtract',
        intlId: 'cmd.dimensionExtract',
        action: 'dimensionExtract',
      },
    },
  ],
  icons: { dimensionExtract: 'M4 4v8M20 4v8M4 8h16M7 5.5 4 8l3 2.5M17 5.5 20 8l-3 2.5M4 16h2M9 16h11M4 20h2M9 20h11' },
  messages,
})
