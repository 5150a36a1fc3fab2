import { EventManager } from '#common/events.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { sameData } from '#database/core/objects/record.ts'
import type { ElevationRow } from '../../../objects/annotation/elevation/values.ts'

/** The storeys of the mark that hangs on the pointer. They change too often to go through the values of the panel. */
export class ShownRows {
  readonly changed = new EventManager()
  rows: readonly ElevationRow[] = []
  /** Otherwise the elevations are those of the pointer. */
  isTyped = false

  show(rows: readonly ElevationRow[], isTyped = this.isTyped): void {
    if (isTyped === this.isTyped && sameData(rows, this.rows)) return
    this.rows = rows
    this.isTyped = isTyped
    this.changed.dispatch()
  }
}

export interface ShownRowsField extends ParamField<any> {
  shown: ShownRows
}
