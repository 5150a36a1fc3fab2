/*
 * Queues new pipes in the transaction of the caller, who commits it. The general way takes any
 * axis with a system, size and height; the straight one wraps two points in a line for it. Leading
 * on from a pipe goes the same way first and then overwrites look, material and heights with those
 * of the pipe it leaves.
 */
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
  /**
   * The rank among crossing pipes; 0 if not given.
   */
  shelter?: number
}

/** A pipe as one draws it by hand, in the step of whoever needs it. */
export function queuePipeAlong(
  axis: Axis,
  { system, diameter, elevation, drawingRatio, shelter = 0 }: NewPipe,
  transaction: BatchRequestTransaction,
): DbWaterPipe {
  const { drawing } = transaction
  // Comes first, because the layer and the properties of the pipe are then looked up in the
  // pipeline setting.
  beginPipelineSetting(transaction)
  // The type asks for a pattern, but `pipeOf` does not read it: the rank has been settled by
  // `shelter`.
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

/**
 * Leads on from a pipe as one of its kind: of its system, size, material and look. Level with the place where it leaves,
 * unless both its heights are told.
 */
export function queuePipeLike(
  pipe: DbWaterPipe,
  axis: Axis,
  transaction: BatchRequestTransaction,
  [startElevation, endElevation] = [pipe.heightAt(axis.start), pipe.heightAt(axis.start)],
): DbWaterPipe {
  // The axis has to start where the new pipe leaves the old one, for its default heights are read
  // there. If the old pipe is at 2 m at that place, both ends of the new one are at 2 m.
  const { diameter, material, lineWeight, shelter, drawingRatio = 100 } = pipe.customedProps
  const look = { system: pipe.getCategory() as PipelineKind, diameter, shelter, drawingRatio }
  const made = queuePipeAlong(axis, { ...look, elevation: startElevation }, transaction)
  // There are two line weights: this one belongs to the entity's attributes, the other to the
  // pipe's own properties. Hence the second name.
  const { layerId, color, lineType, lineWeight: strokeWeight } = pipe.attrs
  made.replaceAttrs({ ...made.attrs, layerId, color, lineType, lineWeight: strokeWeight })
  // The end height is written only here, since the pipe was made level at its start height. An
  // empty material leaves the one from the setting.
  made.write({ material: material || made.customedProps.material, lineWeight, startElevation, endElevation })
  return made
}
