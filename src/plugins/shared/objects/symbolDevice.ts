import { isDefaultBbox } from '#geometry/base/bboxMath.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'
import { DbBaseDevice } from '#plugins/shared/lines/device.ts'
import { withFields } from './withFields.ts'

/** A device that looks like a symbol of the library, which its `symbolId` names. */
export abstract class DbSymbolDevice extends withFields(DbBaseDevice) {
  /** In drawing units, along its own x axis. */
  protected get symbolWidth(): number {
    const symbol = this._drawing.getSymbol(this.attrs.symbolId) as DbBaseExtract | undefined
    const box = symbol?.bbox()
    return box && !isDefaultBbox(box) ? 2 * Math.max(-box.minX, box.maxX, 0) * Math.abs(this.attrs.sx) : 0
  }
}
