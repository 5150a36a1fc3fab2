/*
 * Recognises, finds and makes wells for the commands that place or mark them. The lookups search a
 * small box and then compare exact positions, within a tolerance of one drawing unit unless told
 * otherwise. Making wells uses the same lookup to pass over taken places, and takes layer, text
 * style and number from the setting and the panel.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint, samePoint } from '#geometry/base/vec.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import { boxAbout } from '../../../shared/lines/nearbyDevices.ts'
import { nextNumber } from '../../../shared/numbers.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { WaterType } from '../../names.ts'
import { pipesAt } from '../../objects/pipe/searching.ts'
import { DbLayoutWell } from '../../objects/well/well.ts'
import type { WellLayout } from '../../panels/outside/wellFields.ts'
import { DimensionCategories, PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer, getTextStyleByType, textStyleValues } from '../../settings/pipelineSetting.ts'

/** Closer than this two wells are one. */
const SAME_PLACE = 1

/**
 * Also a type guard, so that `filter(isDbWell)` gives a typed list of wells.
 */
export const isDbWell = (entity: DbEntity): entity is DbLayoutWell => entity instanceof DbLayoutWell

/**
 * Compares with the middle of the well, whatever its diameter, and takes the first match, not the
 * nearest. A click inside a wide well can therefore miss here.
 */
export const wellAt = (point: Point, drawing: DbDrawing, reach = SAME_PLACE): DbLayoutWell | undefined =>
  entitiesHere(drawing, boxAbout(point, reach))
    .filter(isDbWell)
    .find(({ position }) => samePoint(position, point, reach))

/** Whether a pipe runs from one place to the other already. */
export const isJoined = (from: Point, to: Point, drawing: DbDrawing): boolean =>
  pipesAt(midPoint(from, to), drawing).some((pipe) =>
    [from, to].every((end) => pipe.getPoints().some((one) => samePoint(one, end, SAME_PLACE))),
  )

export function wellTextStyle(transaction: BatchRequestTransaction): string | undefined {
  const style = getTextStyleByType(DimensionCategories.WELL_DIMENSION, transaction.drawing)
  // Queues the style in the caller's transaction and gives its id, or undefined when the setting
  // has no style for wells.
  return style && queueTextStyle(transaction, textStyleValues(style)).selId
}

interface Placing {
  params: WellLayout
  /** Of the system in which the user sees them. */
  rotate: number
}

/** Wells at these places, with numbers that go on. Where one stands already none is made. */
export function queueWells(
  places: readonly Point[],
  { params, rotate }: Placing,
  transaction: BatchRequestTransaction,
): { wells: DbLayoutWell[]; next: string } {
  const { drawing } = transaction
  const { diameter, distance, wellHeight: hight, location, pipelineType: pipeType, symbolId } = params
  const layer = getPipelineLayer(PipelineLayerCategories.WELL, pipeType, drawing)
  // Without a layer in the setting the id is left out below, and the layer from the common new
  // attributes stands.
  const layerId = layer && pipelineLayerId(layer, transaction)
  let number = params.wellNumber
  const wells = places.flatMap((position) => {
    // Leaves before the number is advanced, so a taken place uses up none: three places with the
    // middle one taken use two numbers.
    if (wellAt(position, drawing)) return []
    const well = transaction.newEntity<DbLayoutWell>(WaterType.LAYOUT_WELL, {
      ...{ ...newEntityAttrs(drawing), ...(layerId && { layerId }) },
      ...{ position, rotate, sx: diameter, sy: diameter, sz: 1, symbolId },
      customedProps: {
        // The symbol is as large as the well.
        outputSize: diameter / (drawing.systemVariable.drawingRatio || 100),
        distance,
        hight,
        pipeType,
        wellDiameter: diameter,
        drawingRotate: rotate,
        location: '1',
      },
    })
    // Number and location are set together on the finished entity. With an empty number neither
    // is, and the location stays as given above.
    if (number) well.editEntityByUIParams({ number, location })
    const style = well.tag && wellTextStyle(transaction)
    // The other attributes of the tag are spread in because only its style is to change.
    if (well.tag && style) well.tag.replaceAttrs({ ...well.tag.attrs, textStyleId: style })
    number = nextNumber(number)
    return well
  })
  // The number for the next call. If every place was taken it is the one that came in.
  return { wells, next: number }
}
