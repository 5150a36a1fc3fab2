/*
 * Binds 'switchVisibility' to the visibility menu, whose code is imported on demand.
 */
import { feature } from '#common/feature.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'

export default feature({
  panels: { switchVisibilityPanel: () => import('./VisibilityMenu.tsx') },
  init: bindDialog('switchVisibility', 'switchVisibilityPanel'),
})
