/*
 * Binds the measure command to its panel, loaded on demand, passing title, rows and drawing.
 */
import { feature } from '#common/feature.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

export default feature({
  panels: { measurePanel: () => import('./MeasurePanel.tsx') },
  init: bindDialog('measure', 'measurePanel', ({ title, rows, drawing }) => ({ title, rows, drawing })),
})
