import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { stylesIn } from '../../shared/archCmd.ts'
import { type EditableKind, EditTogetherCmd } from '../../shared/editTogetherJig.ts'
import { usualStyle } from '../fields.ts'
import * as kinds from './markKinds.ts'

type Values = Record<string, any>

/** Changes what marks say and look like. Their points stay. */
abstract class UpdateMarkCmd extends EditTogetherCmd<Values> {
  protected abstract override readonly kind: EditableKind<Values>

  protected override storable(changes: Values, transaction: BatchRequestTransaction): Values {
    const unnamed = Object.keys(changes).filter((field) => kinds.isStyle(field) && !changes[field])
    const styleFor = stylesIn(transaction)
    const styles = unnamed.map((field) => [field, styleFor(usualStyle(field))])
    return { ...changes, ...Object.fromEntries(styles) }
  }
}

export class UpdateLeadDimensionCmd extends UpdateMarkCmd {
  protected readonly label = 'UpdateLeadDimensionCmd'
  protected readonly kind = kinds.leadKind
}
export class UpdateArrowDimensionCmd extends UpdateMarkCmd {
  protected readonly label = 'UpdateArrowDimensionCmd'
  protected readonly kind = kinds.arrowKind
}
export class UpdateMethodDimensionCmd extends UpdateMarkCmd {
  protected readonly label = 'updateMethodDimension'
  protected readonly kind = kinds.methodKind
}
export class UpdateElevationDimensionCmd extends UpdateMarkCmd {
  protected readonly label = 'UpdateElevationDimensionCmd'
  protected readonly kind = kinds.elevationKind
}
export class UpdateGraphDimensionCmd extends UpdateMarkCmd {
  protected readonly label = 'UpdateGraphDimensionCmd'
  protected readonly kind = kinds.titleKind
}
export class UpdateCutIndexDimensionCmd extends UpdateMarkCmd {
  protected readonly label = 'UpdateCutIndexDimensionCmd'
  protected readonly kind = kinds.cutIndexKind
}
export class UpdatePointingIndexDimensionCmd extends UpdateMarkCmd {
  protected readonly label = 'UpdatePointingIndexDimensionCmd'
  protected readonly kind = kinds.pointingIndexKind
}
export class UpdateCutIndexSymbolCmd extends UpdateMarkCmd {
  protected readonly label = 'UpdateCutIndexSymbolCmd'
  protected readonly kind = kinds.cutSymbolKind
}
