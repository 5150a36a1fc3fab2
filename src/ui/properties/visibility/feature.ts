import { feature } from '#common/feature.ts'
import { bindDialog } from '../../kit/bindDialog.ts'

export default feature({
  panels: { switchVisibilityPanel: () => import('./VisibilityMenu.tsx') },
  init: bindDialog('switchVisibility', 'switchVisibilityPanel'),
})
