import { BaseCmd } from '../framework/baseCmd.ts'
import { PrintJig } from './printJig.ts'
import type { PrintResult } from './printWindow.ts'

/** Whoever started it hears from its interface what was picked: `onEnd` with the result, or `onEsc`. */
export default class PrintCmd extends BaseCmd<PrintResult> {
  override clearPreviewWhenEnded = true

  override initJig(attrs: this['attrs']) {
    return new PrintJig(attrs)
  }
}
