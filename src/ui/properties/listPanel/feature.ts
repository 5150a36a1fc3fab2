/*
 * Registers the list panel, loaded on demand, and binds 'liList' to the same key.
 */
import { WsdDlgKeyEnum } from '#common/program/panelKeys.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'

export default feature({
  panels: { [WsdDlgKeyEnum.LI_LIST_PANEL]: () => import('./ListPanel.tsx') },
  init: bindDialog('liList', WsdDlgKeyEnum.LI_LIST_PANEL),
})
