/*
 * Keeps one scale setting per drawing and turns it into the factor for dimension sizes. The getter
 * reads the stored value as it stands, and `dimensionFrameScale` narrows it to a positive finite
 * number.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbUDO, findUDO, getUDO } from '#database/core/tables/udo.ts'

const KIND = 'frameSetting'

/** The scale of the drawing's title block, which dimensions follow. */
export class DbFrameSetting extends DbUDO {
  static override readonly typeName: string = KIND

  /** What one unit of the sheet is in the drawing: 100 for "1:100". */
  get frameScale(): number {
    const { frameScale } = this.properties
    if (typeof frameScale === 'number') return frameScale
    if (typeof frameScale !== 'string' || !frameScale.includes(':')) return 1
    // "1:100" gives 100 / 1 = 100, and "2:1" gives 0.5.
    const [sheet, drawing] = frameScale.split(':').map(Number)
    return drawing / sheet
  }

  /**
   * Matches by the end of the type name, in the model and on all layouts, and empties the caches
   * of what it returns, so that nothing computed at the former scale is reused.
   */
  override rerenderRelateEntities(): DbEntity[] {
    const spaces = [this._drawing, ...this._drawing.layouts]
    const dimensions = spaces
      .flatMap((space) => space.entities())
      .filter(({ typeName }) => /dimension$/i.test(typeName))
    for (const dimension of dimensions) {
      ;(dimension as DbEntity & { clearExtractCaches?(): void }).clearExtractCaches?.()
      dimension.clearCaches()
    }
    return dimensions
  }
}

export const getFrameSetting = (drawing: DbDrawing): DbFrameSetting =>
  getUDO(drawing, KIND, { frameScale: '1:1', applyToDimension: true })

/** By which the sizes of dimensions grow. */
export function dimensionFrameScale(drawing: DbDrawing): number {
  const setting = findUDO<DbFrameSetting>(drawing, KIND)
  const scale = setting?.properties.applyToDimension ? setting.frameScale : 1
  // "0:100" gives Infinity and "1:x" gives NaN; both fall back to 1, as do zero and negative
  // scales.
  return scale > 0 && Number.isFinite(scale) ? scale : 1
}
