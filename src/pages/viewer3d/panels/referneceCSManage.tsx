/*
 * Shows the shared list bound to the REFERNECECSMANAGE jig and its event.
 */
import { JIGID } from '#viewer3d/model/ids.ts'
import { ManageList } from './reference/ManageList.tsx'

export default function ReferenceCSManagePanel() {
  return <ManageList id={JIGID.REFERNECECSMANAGE} event="noticeUpdateReferenceCSManageDlg" />
}
