/*
 * Runs the jig that places a table and commits its attributes as one new entity.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TableAttrs } from '#database/entities/table/table.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { InsertTableJig } from './insertTableJig.ts'

export class InsertTableCmd extends BaseCmd<Partial<TableAttrs>> {
  override initJig(attrs: this['attrs']) {
    return new InsertTableJig(attrs)
  }

  override onEnd(table?: Partial<TableAttrs>): void {
    // Without a table from the jig there is nothing to commit.
    if (!table) return
    void commitChanges(this, 'InsertTableCmd', [], (transaction) => transaction.newEntity(ObjectNameEnum.Table, table))
  }
}
