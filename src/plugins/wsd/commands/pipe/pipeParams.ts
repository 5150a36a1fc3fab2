/*
 * Holds what the user can choose for a new pipe and turns it into the stored properties. The field
 * list describes the choices with their defaults and limits. From the crossing pattern a rank is
 * worked out for a segment, and that rank is then given, with the other choices and the axis, to
 * the function that builds the properties.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import { defaultPipe, ModelType, type WaterPipeProps, withCurve } from '../../objects/pipe/props.ts'
import { getBoundaryShelter, pipesCrossedBy } from '../../objects/pipe/searching.ts'
import { nominalDiameters } from '../../settings/diameters.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { getPipelineProps } from '../../settings/pipelineSetting.ts'
import { systemOptions } from '../../settings/translated.ts'

/** What a new pipe does where it crosses others of its system: joins them, passes over them or under them. */
export type RiserPattern = 'generatingQuad' | 'pipeliningUp' | 'pipeliningDown'

export interface PipeDrawingParams {
  /** Its system. */
  pipeLine: string
  pipeDiameter: number
  /** Metres. */
  elevation: number
  riserPattern: RiserPattern
}

/**
 * In the order in which the choices are listed. Each value is also the end of its message key.
 */
const patterns: readonly RiserPattern[] = ['generatingQuad', 'pipeliningUp', 'pipeliningDown']

export const pipeFields: readonly ParamField<PipeDrawingParams>[] = [
  {
    ...{ field: 'pipeLine', message: 'wsd.waterPipe.systemType', kind: 'select' },
    ...{ default: PipelineKind.feedwater, options: systemOptions },
  },
  {
    ...{ field: 'pipeDiameter', message: 'wsd.pipe.diameter', kind: 'select', default: 25 },
    options: nominalDiameters.map((value) => ({ value })),
  },
  {
    ...{ field: 'elevation', message: 'wsd.waterPipe.height', kind: 'number', default: 0, unit: 'm' },
    ...{ min: -10_000, max: 10_000, step: 0.1 },
  },
  {
    ...{ field: 'riserPattern', message: 'wsd.waterPipe.crossings', kind: 'select', default: 'generatingQuad' },
    options: patterns.map((value) => ({ value, message: `wsd.waterPipe.${value}` })),
  },
]

interface Crossing {
  drawing: DbDrawing
  points: readonly [Point, Point]
  /** Of the segment before. */
  before: number
}

/** The rank of a new segment among the pipes that it crosses. */
export function rankOf({ pipeLine, riserPattern }: PipeDrawingParams, { drawing, points, before }: Crossing): number {
  // Example with crossed pipes of rank 0 and 2: joining gives 2, passing over gives 3, passing
  // under gives -1.
  const [lowest, highest] = getBoundaryShelter(points, drawing, pipeLine)
  if (riserPattern === 'generatingQuad') return highest
  // Where nothing is crossed the rank of the segment before is kept, so a chain does not change
  // its rank along the way.
  if (!pipesCrossedBy(points, drawing, pipeLine).length) return before
  return riserPattern === 'pipeliningUp' ? highest + 1 : lowest - 1
}

/** The parameters of a new pipe. Its material is the one that the setting has for pipes of the system. */
export function pipeOf(
  { pipeLine, pipeDiameter: diameter, elevation }: PipeDrawingParams,
  axis: Axis,
  { drawing, drawingRatio, shelter }: { drawing: DbDrawing; drawingRatio: number; shelter: number },
): WaterPipeProps {
  // A system without properties in the setting gives an empty material and a line weight of 0.
  const { outdoorPipe: material = '', lineWeight = 0 } = getPipelineProps(pipeLine, drawing) ?? {}
  const heights = { startElevation: elevation, endElevation: elevation }
  // The type is stored trimmed, so whoever compares it with a system name must trim that name too.
  const own = { type: pipeLine.trim(), diameter, material, lineWeight, drawingRatio, shelter }
  // Label and flow arrow start hidden; they are switched on later by editing the pipe.
  const look = { modelType: ModelType.ModelDiagram, textColor: 'ByLayer', labelPipeDim: false, showPipeFlow: false }
  // The default is cloned deeply because its nested values would otherwise be shared between
  // pipes. Later spreads win over it, so the order matters.
  return withCurve({ ...structuredClone(defaultPipe), ...own, ...heights, ...look }, axis)
}
