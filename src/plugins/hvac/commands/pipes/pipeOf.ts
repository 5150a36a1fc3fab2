import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { PiplelineSmallCategories } from '../../names.ts'
import { type CondensatePipeProps, defaultPipe } from '../../objects/pipes/props.ts'
import { getPipelineProps } from '../../settings/pipelineSetting.ts'
import type { PipeDrawingParams } from './pipeParams.ts'

interface Frame {
  drawing: DbDrawing
  drawingRatio: number
  shelter: number
}

/** Of a kind without a width in the setting. */
const USUAL_WIDTH = 0.35

/** The parameters of a new pipe. Material and width are those that the setting has for its kind. */
export function pipeOf(
  {
    pipeLine,
    insideDiameter = 25,
    liquid = 6.35,
    gas = 12.7,
    elevation,
  }: Partial<PipeDrawingParams> & { pipeLine: string },
  points: readonly Point[],
  { drawing, ...frame }: Frame,
): CondensatePipeProps {
  const { pipeMaterial: material = '', lineWeight } = getPipelineProps(pipeLine, drawing) ?? {}
  const isRefrigerant = pipeLine === PiplelineSmallCategories.REFRIGERATION_PIPE
  return {
    ...{ ...structuredClone(defaultPipe), ...frame, material, elevation: elevation ?? 0, type: pipeLine },
    ...{ lineWeight: Number(lineWeight) || USUAL_WIDTH, points: points.map(copyPoint) },
    ...(isRefrigerant ? { liquid, gas } : { insideDiameter, prefix: 'DN' }),
  }
}
