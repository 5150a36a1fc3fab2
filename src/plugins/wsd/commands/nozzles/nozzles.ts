import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import { boxAbout } from '../../../shared/lines/nearbyDevices.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { pipelineLayerId, previewLayerId } from '../../../shared/settings/settingLayers.ts'
import { WaterType } from '../../names.ts'
import { type DbNozzle, isDbNozzle } from '../../objects/valve/nozzle.ts'
import { type NozzleParams, nozzleRecord } from '../../panels/nozzles/nozzleRecord.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer } from '../../settings/pipelineSetting.ts'

/** Their symbols are a little larger than other fittings. */
const SIZE = 1.25
/** Where nobody asks for a spacing. */
export const USUAL_SPACING = 3600

/** A sprinkler as a panel describes it; nothing before its symbol is there. */
export function nozzleOf(params: NozzleParams, drawing: DbDrawing, drawingRatio: number): Placed | undefined {
  const { symbolId, customedProps } = nozzleRecord(params).nozzleData
  if (!symbolId || !drawing.getSymbol(symbolId)) return undefined
  const scale = SIZE * drawingRatio
  return {
    ...{ typeName: WaterType.Nozzle, symbolId, sx: scale, sy: scale, sz: 1 },
    customedProps: { ...customedProps, relativeDrawingRatio: scale },
  }
}

/** Closer than this two sprinklers are one. */
const SAME_PLACE = 1

function isTaken({ position, customedProps }: Placed, drawing: DbDrawing): boolean {
  const { x, y } = position as Point
  const { elevation } = customedProps as Partial<NozzleParams>
  return entitiesHere(drawing, boxAbout({ x, y }, SAME_PLACE)).some(
    (one) =>
      isDbNozzle(one) && samePoint(one.position, { x, y }, SAME_PLACE) && one.customedProps.elevation === elevation,
  )
}

/** On the layer that the setting has for the sprinklers of the system. Where one stands already none is made. */
export function queueNozzles(
  nozzles: readonly Placed[],
  system: string,
  transaction: BatchRequestTransaction,
): DbNozzle[] {
  const { drawing } = transaction
  const layer = getPipelineLayer(PipelineLayerCategories.SPRAYER, system, drawing)
  const layerId = layer && pipelineLayerId(layer, transaction)
  const look = { ...newEntityAttrs(drawing), ...(layerId && { layerId }) }
  return nozzles
    .filter((nozzle) => !isTaken(nozzle, drawing))
    .map(({ typeName, ...attrs }) => transaction.newEntity<DbNozzle>(typeName, { ...look, ...attrs }))
}

export function nozzlePreviewLayer(system: string, drawing: DbDrawing): string | undefined {
  const layer = getPipelineLayer(PipelineLayerCategories.SPRAYER, system, drawing)
  return layer && previewLayerId(layer, drawing)
}

/** Round the corners of its field: fields side by side leave no gap. */
export const protectedArea = ({ x: cx, y: cy }: Point, [width, height]: readonly [number, number]): TemplateRecord => ({
  ...{ typeName: ObjectNameEnum.Circle, cx, cy, radius: Math.hypot(width, height) / 2 },
  ...{ color: DEFAULT_COLOR.grey, lineType: 'DASHED' },
})
