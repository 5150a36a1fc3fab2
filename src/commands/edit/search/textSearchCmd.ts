/*
 * Runs the text search jig and, when it ends with data, stores the objects it changed.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { storeChanged, type TextSearchData, TextSearchJig } from './textSearchJig.ts'

export class TextSearchCmd extends BaseCmd<TextSearchData> {
  override initJig(attrs: this['attrs']) {
    return new TextSearchJig(attrs)
  }

  override onEnd(data?: TextSearchData): void {
    if (data) storeChanged(this, data)
  }
}
