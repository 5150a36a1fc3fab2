/*
 * Opens a menu at the table and applies the chosen operation to its focused cells. The jig only
 * asks: it ends with the operation and the table, or cancels. The command then changes the table
 * inside one transaction and resets the selection, which it also does after a cancel.
 */
import type { CellOperation, DbTable } from '#database/entities/table/table.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { isShut } from '../../selection/suited.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'

const EXIT = 'exit'

/** What the menu answers for each entry, in its order. */
export const TableContextMenuType = {
  insertUpRow: 'insertUpRow',
  insertBottomRow: 'insertBottomRow',
  insertLeftCol: 'insertLeftCol',
  insertRightCol: 'insertRigtCol',
  removeRow: 'RemoveRow',
  removeCol: 'RemoveCol',
  mergeCell: 'mergeCell',
  splitCell: 'splitCell',
} as const satisfies Record<string, CellOperation>

export interface TableCellData {
  type: CellOperation
  table: DbTable
}

/** Offers what can be done with the cells on which the user works. */
export class ModifyTableCellJig extends BaseJig<TableCellData> {
  private readonly menu = this.inputViewController.createKeywordMenu()

  private get table(): DbTable {
    return this.attrs.entity
  }

  override onPrepare(): void {
    this.maxStage = 1
  }

  /**
   * Merging needs two focused cells or more. Removing needs a table of more than one cell, so a 1
   * by 1 table offers the four insertions and the split.
   */
  private isOffered(type: CellOperation): boolean {
    if (type === 'mergeCell') return this.table.focusCells.length > 1
    return (type !== 'RemoveRow' && type !== 'RemoveCol') || this.table.tableCells.length > 1
  }

  override onStartStage(): void {
    this.setUserInputControls({ ReserveMessageOnly: true, HideDynamicInputInfo: true, DrawAcquireInputLine: false })
    const { menu, table, view } = this
    // Nothing is changed here; the result travels through the end of the jig to onEnd of the
    // command.
    const choose = (type: CellOperation): void => this.end({ type, table })
    const entries = Object.values(TableContextMenuType)
      .filter((type) => this.isOffered(type))
      .map((type): Keyword => ({ intlId: `cmd.tableCell.${type}`, value: type, handle: choose }))
    // The exit entry cancels instead of ending, so its value never reaches onEnd as an operation.
    menu.keywords = [...entries, { intlId: 'cmd.exit', value: EXIT, handle: () => this.cancel() }]
    menu.hideSelected = true
    const event = view.cachedMouseEvent
    // Without a remembered mouse event the menu opens at the position of the table.
    menu.show(event ? view.getOriginPosByEvent(event) : view.pointInPage(table.attrs.position))
  }

  /** The menu closes by itself when the user turns to something else. */
  override onUpdate(): void {
    if (!this.menu.isShow) this.cancel()
  }
  override onMouseDown(): void {
    this.cancel()
  }
  override onCleanup(): void {
    this.menu.hide()
  }
}

export class ModifyTableCellCmd extends BaseCmd<TableCellData> {
  override initJig(attrs: this['attrs']) {
    // Without a jig the command ends at once and onEnd gets no data, so a missing or shut table
    // only has its selection reset.
    return attrs.entity && !isShut(attrs.entity) ? new ModifyTableCellJig(attrs) : undefined
  }

  /** The cells stay chosen until the table has changed. */
  override onEnd(data?: TableCellData): void {
    if (data && !data.table.isDestroyed())
      void commitChanges(this, 'ModifyTableCellCmd', [data.table], (transaction) => {
        // The table changes first and is queued afterwards, both within the transaction, so that
        // one undo brings the cells back.
        data.table.modifyFocusCells(data.type)
        transaction.updateEntity(data.table)
      })
    // Must stay behind the change, which works on the focused cells.
    this.drawing.selectSet.reset()
  }
  override onCancel(): void {
    this.drawing.selectSet.reset()
  }
}
