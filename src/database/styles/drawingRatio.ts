import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { findUDO, setUDO } from '#database/core/tables/udo.ts'
import { type DbDimension, isDbDimension } from '#database/entities/dimension/dimension.ts'
import type { DbDimensionStyle } from '#database/entities/dimension/dimensionStyle.ts'
import { type DbFrameSetting, dimensionFrameScale } from '#database/entities/dimension/frameSetting.ts'
import { DimensionStyleUses, type StyleOverrides } from '#database/entities/dimension/style.ts'
import type { DbMLeaderStyle } from '#database/entities/mleader/style.ts'
import { _VCH_ARCH } from './archDimensions.ts'
import { queueStyleChange } from './dimensionStyles.ts'
import { ownStyles } from './tables.ts'

/** How large a millimetre of the printed sheet is in the model. Some drawings say so only in the setting of their frame. */
export function drawingRatioOf(drawing: DbDrawing): number {
  const { drawingRatio = 1 } = drawing.systemVariable
  return drawingRatio === 1 ? dimensionFrameScale(drawing) : drawingRatio
}

/** From here on a scale is the ratio of a printed model; letters are never so much larger than a style names them. */
export const LEAST_RATIO = 10

interface Scaled {
  drawingRatio?: number
}
type Annotation = DbEntity<EntityAttrs & Scaled & { customedProps?: Scaled }> & {
  drawingRatioChange(ratio: number): void
}

/**
 * From now on the drawing is made for this ratio. With `isFollowed` dimensions and leaders that were made for the one
 * before become as much larger or smaller; what somebody made for another ratio stays as it is.
 */
export function queueDrawingRatio(transaction: BatchRequestTransaction, ratio: number, isFollowed: boolean): void {
  const { drawing } = transaction
  const before = drawingRatioOf(drawing)
  const isChanged = ratio !== before
  drawing.updateAttrs((draft) => {
    draft.systemVariable = { ...draft.systemVariable, drawingRatio: ratio }
  })
  transaction.updateEntity(drawing)
  if (!isFollowed) return
  const frameScale = takeFrameScale(transaction)
  if (!isChanged && frameScale === 1) return

  for (const style of ownStyles<DbDimensionStyle>(drawing, drawing.dimensionStyles)) {
    if (style.attrs.name === _VCH_ARCH.name) continue
    const follow = (scale: number) => (scale === before || scale * frameScale === before ? ratio : scale * frameScale)
    const changes = Object.values(DimensionStyleUses).flatMap((use) => {
      const own: StyleOverrides | null | undefined = style.attrs[use]
      const scale = own?.fit?.dimScale ?? (use === DimensionStyleUses.ALL_DIM ? 1 : undefined)
      if (scale === undefined || follow(scale) === scale) return []
      return [[use, { ...own, fit: { ...own?.fit, dimScale: follow(scale) } }]]
    })
    if (changes.length) queueStyleChange(transaction, style, Object.fromEntries(changes))
  }
  for (const style of ownStyles<DbMLeaderStyle>(drawing, drawing.mLeaderStyles)) {
    const { leaderInfo } = style.attrs
    if (leaderInfo.leaderStructure.scale !== before) continue
    const leaderStructure = { ...leaderInfo.leaderStructure, scale: ratio }
    style.replaceAttrs({ ...style.attrs, leaderInfo: { ...leaderInfo, leaderStructure } })
    transaction.updateMLeaderStyle(style)
  }
  for (const entity of drawing.entities())
    if (isDbDimension(entity) ? followOwnScale(entity, before, ratio) : followRatio(entity, before, ratio))
      transaction.updateEntity(entity)
}

/** The scale of the frame multiplied that of every style: what it said stands in the styles from now on. */
function takeFrameScale(transaction: BatchRequestTransaction): number {
  const { drawing } = transaction
  const scale = dimensionFrameScale(drawing)
  const setting = findUDO<DbFrameSetting>(drawing, 'frameSetting')
  if (scale === 1 || !setting) return 1
  setting.updateProperties((draft) => {
    draft.frameScale = '1:1'
  })
  setUDO(setting, transaction)
  return scale
}

/** Chains, and the dimensions of disciplines, have the ratio in their record. */
function followRatio(entity: DbEntity, before: number, ratio: number): boolean {
  const { attrs, drawingRatioChange } = entity as Annotation
  const own = attrs.drawingRatio ?? attrs.customedProps?.drawingRatio
  if (!/dimension$/i.test(entity.typeName) || own !== before || !drawingRatioChange) return false
  drawingRatioChange.call(entity, ratio)
  return true
}

/** Those that have sizes of their own in place of the style's. */
function followOwnScale(dimension: DbDimension, before: number, ratio: number): boolean {
  const { dimensionInfo } = dimension.attrs
  const own = dimensionInfo?.fit?.dimScale
  if (!own || (own !== before && own >= LEAST_RATIO)) return false
  const fit = { ...dimensionInfo?.fit, dimScale: (own * ratio) / before }
  dimension.updateAttrs((draft) => {
    draft.dimensionInfo = { ...dimensionInfo, fit }
  })
  return true
}
