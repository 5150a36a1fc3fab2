import { openDownloadDialog } from '#common/page/page.ts'
import { JIGID } from '../../model/ids.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import type { TreeNode } from '../../viewer/structureStore.ts'
import { type BomNode, bomRows, type TableType } from './bomRows.ts'
import { bomSheet } from './bomSheet.ts'

export interface BomMessage {
  tableType: TableType
  /** Keys of the nodes that come into the list. */
  ticked: readonly string[]
  operationType: 'cancel' | 'export'
}

/** Until the browser has taken the file. */
const SAVED = 10_000

/** Chooses what the parts list holds, and saves it. */
export class StructureBomJig extends BaseJig {
  private tableType: TableType = 'Level'
  /** Everything, until somebody takes something out. What is hidden in the model counts as well. */
  private ticked?: ReadonlySet<string>

  override getAttr() {
    const structureTreeData = this.view.structureStore.getStructureTreeData
    return { tableType: this.tableType, structureTreeData, ticked: this.ticked && [...this.ticked] }
  }

  override updateAttr({ tableType, ticked, operationType }: Partial<BomMessage>): void {
    if (tableType) this.tableType = tableType
    else if (ticked) this.ticked = new Set(ticked)
    else if (operationType === 'cancel') this.view.JigDlgManager.closeDlg(JIGID.STRUCTUREBOM, true)
    else if (operationType === 'export') void this.exportTable().catch((error) => this.view.report(error))
  }

  get rows() {
    const withTicks = (node: TreeNode): BomNode => ({
      ...node,
      checked: this.ticked?.has(node.occId) ?? true,
      subShapes: node.subShapes.map(withTicks),
    })
    return bomRows(this.view.structureStore.getStructureTreeData.map(withTicks), this.tableType)
  }

  private async exportTable(): Promise<void> {
    openDownloadDialog(await bomSheet(this.rows), `${document.title}_BOM表.xlsx`, SAVED)
  }
}
