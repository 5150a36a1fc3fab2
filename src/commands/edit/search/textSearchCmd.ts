import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type TextSearchData, TextSearchJig } from './textSearchJig.ts'

export class TextSearchCmd extends BaseCmd<TextSearchData> {
  override initJig(attrs: this['attrs']) {
    return new TextSearchJig(attrs)
  }

  override onEnd(data?: TextSearchData): void {
    const changed = data?.targetIds.flatMap((id) => this.drawing.getObject(id) ?? []) ?? []
    if (!changed.length) return
    void commitChanges(this, 'TextSearchCmd', changed, (transaction) => {
      for (const object of changed) transaction.updateEntity(object)
    })
  }
}
