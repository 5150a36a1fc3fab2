/*
 * Registers the text editing UI for the 'updateAnnotation' command at init and loads its panel
 * through a dynamic import.
 */
import { feature } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { BlockTextsUI, PANEL } from './blockTextsUI.ts'

export default feature({
  init(app: VelmoraApp) {
    app.registerCmdExternalUI({ cmd: 'updateAnnotation', externalUI: new BlockTextsUI(app.dialogs) })
  },
  panels: { [PANEL]: () => import('./BlockTextsPanel.tsx') },
})
