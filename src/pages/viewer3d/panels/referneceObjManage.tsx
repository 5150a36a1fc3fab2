/*
 * Shows the shared list bound to the REFERNECEOBJMANAGE jig and its event.
 */
import { JIGID } from '#viewer3d/model/ids.ts'
import { ManageList } from './reference/ManageList.tsx'

export default function ReferenceObjManagePanel() {
  return <ManageList id={JIGID.REFERNECEOBJMANAGE} event="noticeUpdateReferenceObjManageDlg" />
}
