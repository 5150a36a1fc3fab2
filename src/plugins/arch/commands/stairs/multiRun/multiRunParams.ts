import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, pointTowards } from '#geometry/base/vec.ts'
import { GeoMultiRunStair, type MultiRunProps } from '../../../objects/stairs/multiRun/geoMultiRunStair.ts'
import {
  changedMultiRun,
  DEFAULT_MULTIRUNSTAIR_DATA as initial,
} from '../../../objects/stairs/multiRun/multiRunStair.ts'
import { countField, lengthField, type Link } from '../linked.ts'

export const multiRunFields: readonly ParamField<MultiRunProps>[] = [
  lengthField('stairHeight', 'arch.stair.height', initial.stairHeight),
  countField('stepNum', 'arch.stair.stepNum', initial.stepNum),
  lengthField('stepHeight', 'arch.stair.stepHeight', initial.stepHeight),
  lengthField('stepWidth', 'arch.stair.stepWidth', initial.stepWidth),
  lengthField('stairWidth', 'arch.stair.width', initial.stairWidth),
  countField('numberOfCuttingSteps', 'arch.stair.cutStep', initial.numberOfCuttingSteps ?? 1),
  {
    field: 'baselineDirection',
    message: 'arch.stair.side',
    kind: 'select',
    default: initial.baselineDirection,
    options: ['right', 'left'].map((name, value) => ({ value, message: `arch.stair.side.${name}` })),
  },
]

export const linkMultiRun: Link<MultiRunProps> = changedMultiRun

/** Between two runs that are exactly as long as their steps, rounding makes one step more or less. */
const SPARE = 0.1

/**
 * Where a run that is drawn towards a point ends: after whole steps, and not after more than the stair has left. Nothing
 * when the point is nearer than a step.
 */
export function runEnd(props: MultiRunProps, point: Point): Point | undefined {
  const { drawData, stepNum, stepWidth } = props
  const start = drawData.at(-1)?.point
  if (!start) return undefined
  const drawn = { ...props, drawData: [...drawData, { point, isStairOrPlatFormTags: true }] }
  const layout = new GeoMultiRunStair(drawn)
  // A corner before it takes a part of the run.
  const lengths = layout.getEdgePoints().map((edge) => distance(edge[edge.length - 2], edge[edge.length - 1]))
  const free = Math.min(...lengths)
  const left = stepNum - new GeoMultiRunStair(props).getTotalStepNums()
  const steps = Math.min(Math.floor(free / stepWidth + 1e-6) + 1, left)
  if (steps < 2 && left > 1) return undefined
  return pointTowards(start, point, distance(start, point) - free + (steps - 1) * stepWidth + SPARE)
}
