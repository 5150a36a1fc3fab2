/*
 * Loads the tree data on any operation, then decides whether to call `openDlg` for the dialog
 * concerned.
 */
import { JIGID, STRUCTUREFUNCID } from '../../model/ids.ts'
import { BaseJig, type JigAttr } from '../../viewer/frame/baseJig.ts'

/** Opens the tree of parts and the parts list. */
export class StructureJig extends BaseJig {
  override updateAttr({ operationId }: JigAttr): void {
    const { structureStore, JigDlgManager } = this.view
    structureStore.loadStructureTreeData()
    const id = operationId === STRUCTUREFUNCID.BOM ? JIGID.STRUCTUREBOM : JIGID.STRUCTURETREE
    const isOpen = JigDlgManager.getDlgController(id).value
    // Hiding passes when the dialog is open (true === true), the rest when it is closed (false ===
    // false).
    if (isOpen === (operationId === STRUCTUREFUNCID.HIDETREE)) JigDlgManager.openDlg(id)
  }
}
