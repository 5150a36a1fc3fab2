/*
 * Describes the values of an axis net and turns them into a net that can be drawn. The field list
 * gives defaults, limits and the kind of net for which a field applies. netOf picks the straight
 * or the round builder by isCurrent and hides the difference behind AxisNet, so that the jig needs
 * only two flags and one function.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { type ArcAxisParams, ArcAxisUtil } from './arcAxis.ts'
import { type LineAxisParams, LineAxisUtil } from './lineAxis.ts'

/** How long axes of one direction are until somebody says. */
export const SHOWN_LENGTH = 2000

/**
 * Holds the values of both kinds at once; isCurrent says which of them count.
 */
export interface AxisNetParams extends LineAxisParams, ArcAxisParams {
  isCurrent: 'lineAxis' | 'arcAxis'
}

const isLine = ({ isCurrent }: AxisNetParams) => isCurrent === 'lineAxis'
const isArc = ({ isCurrent }: AxisNetParams) => isCurrent === 'arcAxis'
const spacings = (field: keyof AxisNetParams & string, value: number[], when = isLine): ParamField<AxisNetParams> => ({
  field,
  message: `arch.axis.${field}`,
  kind: 'spacings',
  default: value,
  when,
})

/**
 * The angle limits keep the tilt within 75 degrees either way, as LineAxisUtil divides by its
 * cosine, which would reach zero at 0 or 180. The defaults run both ways: bays of 3600, 3600, 3600
 * give axes at 0, 3600, 7200 and 10800.
 */
export const netFields: readonly ParamField<AxisNetParams>[] = [
  {
    field: 'isCurrent',
    message: 'arch.axis.kind',
    kind: 'select',
    default: 'lineAxis',
    options: [
      { value: 'lineAxis', message: 'arch.axis.lineAxis' },
      { value: 'arcAxis', message: 'arch.axis.arcAxis' },
    ],
  },
  spacings('lineAxisUp', []),
  spacings('lineAxisDown', [3600, 3600, 3600]),
  spacings('lineAxisLeft', [4500, 2400, 4500]),
  spacings('lineAxisRight', []),
  {
    field: 'lineAxisAngle',
    message: 'arch.axis.lineAxisAngle',
    kind: 'number',
    default: 90,
    min: 15,
    max: 165,
    unit: '°',
    when: isLine,
  },
  spacings('arcAxisAngles', [30, 30, 30], isArc),
  spacings('arcAxisInDeep', [4500, 4500], isArc),
  {
    field: 'arcAxisRadius',
    message: 'arch.axis.arcAxisRadius',
    kind: 'number',
    default: 6000,
    min: 0,
    unit: 'mm',
    when: isArc,
  },
  { field: 'arcAxisAngle', message: 'arch.axis.arcAxisAngle', kind: 'number', default: 0, unit: '°', when: isArc },
  { field: 'arcAxisIsSweep', message: 'arch.axis.arcAxisIsSweep', kind: 'switch', default: false, when: isArc },
]

export interface AxisNet {
  /** Nothing to draw yet. */
  isNull: boolean
  /** Its axes end where the user says. */
  isOneWay: boolean
  axes(length?: number): ReturnType<ArcAxisUtil['toArcAxisJSON']>
}

const ORIGIN = { x: 0, y: 0 }

/** The net that the values describe, about the origin. */
export function netOf(params: AxisNetParams): AxisNet {
  if (isLine(params)) {
    const net = new LineAxisUtil(params)
    return { isNull: net.isNull, isOneWay: net.isOneWay, axes: (length) => net.toLineAxisJSON(ORIGIN, length) }
  }
  const net = new ArcAxisUtil(params)
  // Arcs without spokes count as nothing to draw, because toArcAxisJSON returns an empty list when
  // there are no angles.
  return {
    isNull: net.isNull || net.onlyInDeep,
    isOneWay: net.onlyAngles,
    // The radius matters only for spokes without arcs: with 6000 and a length of 2000 they run
    // from 6000 to 8000.
    axes: (length) => net.toArcAxisJSON(ORIGIN, length, params.arcAxisRadius),
  }
}
