import type { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity } from '#database/core/entity.ts'
import { DbUDO } from '#database/core/udo.ts'

const KIND = 'frameSetting'

/** The scale of the drawing's title block, which dimensions follow. */
export class DbFrameSetting extends DbUDO {
  static override readonly typeName: string = KIND

  /** What one unit of the sheet is in the drawing: 100 for "1:100". */
  get frameScale(): number {
    const { frameScale } = this.properties
    if (typeof frameScale === 'number') return frameScale
    if (typeof frameScale !== 'string' || !frameScale.includes(':')) return 1
    const [sheet, drawing] = frameScale.split(':').map(Number)
    return drawing / sheet
  }

  override rerenderRelateEntities(): DbEntity[] {
    const dimensions = this._drawing.entities().filter(({ typeName }) => /dimension$/i.test(typeName))
    for (const dimension of dimensions) {
      ;(dimension as DbEntity & { clearExtractCaches?(): void }).clearExtractCaches?.()
      dimension.clearCaches()
    }
    return dimensions
  }
}

const stored = (drawing: DbDrawing): DbFrameSetting | undefined => {
  const settings = drawing.getUdosByType(KIND) as DbFrameSetting[]
  return settings.find((setting) => setting.id) ?? settings[0]
}

/** A drawing without one gets one that no commit knows of yet. */
export function getFrameSetting(drawing: DbDrawing): DbFrameSetting {
  const known = stored(drawing)
  if (known) return known
  const properties = { frameScale: '1:1', applyToDimension: true }
  const made = new DbFrameSetting({ sub_type: KIND, parent_id: drawing.id, properties }, drawing)
  made.status = 'temp'
  drawing.addUDO(made)
  return made
}

/** By which the sizes of dimensions grow. */
export function dimensionFrameScale(drawing: DbDrawing): number {
  const setting = stored(drawing)
  const scale = setting?.properties.applyToDimension ? setting.frameScale : 1
  return scale > 0 && Number.isFinite(scale) ? scale : 1
}
