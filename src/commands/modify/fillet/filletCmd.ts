/*
 * Runs fillet and chamfer as two variants of one command. The jig gets the kind and gathers the
 * corner, and onEnd writes it in a transaction under the commit name. If the jig ends without a
 * corner, nothing is committed.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { ChamferJig } from './chamferJig.ts'
import { applyCorner, type CornerData, type CornerKind } from './corner.ts'

abstract class CornerCmd extends BaseCmd<CornerData> {
  abstract readonly kind: CornerKind
  abstract readonly commitName: string

  override initJig(attrs: this['attrs']) {
    return new ChamferJig({ ...attrs, kind: this.kind })
  }

  override onEnd(data?: CornerData): void {
    if (!data) return
    void commitChanges(this, this.commitName, data.owners, (transaction) => {
      applyCorner(transaction, data)
    })
  }
}

export class FilletCmd extends CornerCmd {
  readonly kind = 'fillet'
  readonly commitName = 'FilletCmd'
}

export class ChamferCmd extends CornerCmd {
  readonly kind = 'chamfer'
  readonly commitName = 'ChamferCmd'
}
