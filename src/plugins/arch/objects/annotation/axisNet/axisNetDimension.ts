import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import { isDbAlignedDimension } from '#database/entities/dimension/aligned/alignedDimension.ts'
import type { ChainItem } from '#database/entities/dimension/continued/chain.ts'
import { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import { type ChainProps, GeoAxisNetDimension } from '#database/entities/dimension/continued/geoAxisNet.ts'
import { type DbDimensionStyle, dimensionStyleNamed } from '#database/entities/dimension/dimensionStyle.ts'
import { findCurrentDimensionStyle } from '#database/styles/dimensionStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { DimensionMarkingType } from '../../../shared/archSettings.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'

/** Texts beside each other are read as two when this much lies between their middles, in widths. */
const SPACED = 1.1

/** The distances along a row of axes. */
export class DbAxisNetDimension extends DbContinueDimension {
  static override readonly typeName: string = ObjectNameEnum.AxisNetDimension

  override beforeSetAttrs(record: CustomAttrs<ChainProps>): CustomAttrs<ChainProps> {
    return { ...super.beforeSetAttrs(record), customType: DbAxisNetDimension.typeName }
  }
  override getDefaultLayer() {
    return getLayerAttrsByType(LayerTranslateKeyEnum.AXIS_DIMENSION, this._drawing)
  }

  /**
   * Texts without room, in place. Those above the chain find their rows when it is drawn; below it there is one row, so
   * that of neighbours only every second one goes there, and none that would run into the last.
   */
  static updateDimensionsTextPt(
    dimensions: ChainItem[],
    drawing: DbDrawing,
    entity: DbContinueDimension,
    markingType?: DimensionMarkingType,
  ): void {
    let isBelow = false
    let last: { point: Point; width: number } | undefined
    for (const item of dimensions) {
      delete item.textPt
      delete item.defaultTextPt
      if (markingType !== DimensionMarkingType.DOWN_ADJUST) continue
      const dimension = GeoAxisNetDimension.createTempDimension(entity.updateTextHeight(item), drawing)
      const point = DbContinueDimension.downAlignedDimensionTextPt(dimension, drawing)
      const { width } = dimension.toGeoDimension().getTextWH()
      const isFree = !last || distance(last.point, point) > ((last.width + width) / 2) * SPACED
      isBelow = !isBelow && isFree && DbContinueDimension.isTextWidthBiggerDimensionWidth(dimension, drawing)
      if (!isBelow) continue
      last = { point, width }
      Object.assign(item, { textPt: point, defaultTextPt: false })
    }
  }
  override updateContinueDimensionTextPt(dimensions: readonly ChainItem[], drawing = this._drawing): ChainItem[] {
    const items = dimensions.map((item) => ({ ...item }))
    DbAxisNetDimension.updateDimensionsTextPt(items, drawing, this)
    return items
  }

  /** For the dimensions that remain of the chain when it is taken apart. */
  getDimensionStyle(): { dimensionStyle: DbDimensionStyle; isNew: boolean } | undefined {
    const dimensionStyle =
      dimensionStyleNamed(this._drawing, this.items[0]?.styleId) ?? findCurrentDimensionStyle(this._drawing)
    return dimensionStyle && { dimensionStyle, isNew: false }
  }
  override explodeModel(): DbEntity[] {
    const free = super.explodeModel()
    const { dimensionStyle } = this.getDimensionStyle() ?? {}
    if (!dimensionStyle) return free
    for (const entity of free.filter(isDbAlignedDimension))
      entity.replaceAttrs({ ...entity.attrs, styleId: dimensionStyle.selId })
    return free
  }
}

export const isDbAxisNetDimension = (object: unknown): object is DbAxisNetDimension =>
  object instanceof DbAxisNetDimension
