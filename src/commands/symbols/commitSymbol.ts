import { attach } from '#database/entities/base/attached.ts'
import type { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../framework/commitChanges.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'

/** Stores a symbol as it was shown, and enters it with the curve that it sits on. */
export function commitSymbol(cmd: BaseCmd, name: string, { typeName, ...attrs }: PreviewRecord): void {
  void commitChanges(cmd, name, [], (transaction) => {
    const symbol = transaction.newEntity(typeName, { ...newEntityAttrs(cmd.drawing), ...attrs })
    attach(transaction, symbol)
  })
}
