import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '../../../shared/joints/axis.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { WaterType } from '../../names.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import type { PipelineKind } from '../../settings/kinds.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { beginPipelineSetting, getPipelineLayer } from '../../settings/pipelineSetting.ts'
import { pipeOf } from './pipeParams.ts'

export interface NewPipe {
  system: PipelineKind
  diameter: number
  /** Metres. */
  elevation: number
  drawingRatio: number
  shelter?: number
}

/** A pipe as one draws it by hand, in the step of whoever needs it. */
export function queuePipeAlong(
  axis: Axis,
  { system, diameter, elevation, drawingRatio, shelter = 0 }: NewPipe,
  transaction: BatchRequestTransaction,
): DbWaterPipe {
  const { drawing } = transaction
  beginPipelineSetting(transaction)
  const params = { pipeLine: system, pipeDiameter: diameter, elevation, riserPattern: 'generatingQuad' as const }
  const layer = getPipelineLayer(PipelineLayerCategories.PIPELINE, system, drawing)
  return transaction.newEntity<DbWaterPipe>(WaterType.WATER_PIPE, {
    ...newEntityAttrs(drawing),
    ...(layer && { layerId: pipelineLayerId(layer, transaction) }),
    position: { x: 0, y: 0 },
    customedProps: pipeOf(params, axis, { drawing, drawingRatio, shelter }),
  })
}

export const queuePipe = ([from, to]: readonly [Point, Point], pipe: NewPipe, transaction: BatchRequestTransaction) =>
  queuePipeAlong(new GeoLine(from, to), pipe, transaction)
