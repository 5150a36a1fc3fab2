import { WsdDlgKeyEnum } from '#common/panelKeys.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '../../kit/bindDialog.ts'

export default feature({
  panels: { [WsdDlgKeyEnum.LI_LIST_PANEL]: () => import('./ListPanel.tsx') },
  init: bindDialog('liList', WsdDlgKeyEnum.LI_LIST_PANEL),
})
