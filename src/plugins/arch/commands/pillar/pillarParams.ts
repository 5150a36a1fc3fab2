import type { ParamField } from '#common/program/paramFields.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import type { PillarProps } from '../../objects/pillar/geoPillar.ts'
import { defaultPillar, PillarShape, roundDegrees } from '../../objects/pillar/geoPillar.ts'
import { materialOptions } from '../../objects/pillar/basePillar.ts'

export type PillarValues = Pick<
  PillarProps,
  'shape' | 'horizontalSpace' | 'verticalSpace' | 'radius' | 'sideNum' | 'material' | 'height' | 'hatchVisible'
> & { rotate: number }

const { rect, circle, polygon } = PillarShape
const size = { kind: 'linear-unit', min: 1 } as const
const isRect = ({ shape }: PillarValues) => shape === rect

export const materialField = {
  field: 'material',
  message: 'word.material',
  kind: 'select',
  default: defaultPillar.material,
  options: materialOptions.map(({ value, labelIntlId }) => ({ value, message: labelIntlId })),
} as const

/** What every pillar has, also one with an outline of its own. */
export const bodyFields: readonly ParamField<PillarValues>[] = [
  materialField,
  { ...size, field: 'height', message: 'arch.pillar.pillarHeight', default: defaultPillar.height },
  { field: 'hatchVisible', message: 'arch.wall.filled', kind: 'switch', default: defaultPillar.hatchVisible },
]

export const pillarFields: readonly ParamField<PillarValues>[] = [
  {
    field: 'shape',
    message: 'arch.pillar.shape',
    kind: 'select',
    default: rect,
    options: [rect, circle, polygon].map((value) => ({ value, message: `arch.pillar.shape.${value}` })),
  },
  {
    ...size,
    field: 'horizontalSpace',
    message: 'arch.pillar.horizontalSpace',
    default: defaultPillar.horizontalSpace,
    when: isRect,
  },
  {
    ...size,
    field: 'verticalSpace',
    message: 'arch.pillar.verticalSpace',
    default: defaultPillar.verticalSpace,
    when: isRect,
  },
  {
    ...size,
    field: 'radius',
    message: 'word.radius',
    default: defaultPillar.radius,
    when: (params) => !isRect(params),
  },
  {
    field: 'sideNum',
    message: 'arch.pillar.sideNum',
    kind: 'number',
    default: defaultPillar.sideNum,
    min: 3,
    max: 60,
    step: 1,
    when: ({ shape }) => shape === polygon,
  },
  { field: 'rotate', message: 'word.angle', kind: 'number', default: 0, unit: '°' },
  ...bodyFields,
]

export interface PillarSettings extends PillarValues {
  /** Placed one by one, or made of closed outlines. */
  isSpecialPillar: boolean
  /** From the picked point to the middle of the pillar. */
  lateralAxis: number
  verticalAxis: number
}

const shift = { kind: 'linear-unit', default: 0 } as const
const isPlaced = ({ isSpecialPillar }: PillarSettings) => !isSpecialPillar

export const placingFields: readonly ParamField<PillarSettings>[] = [
  { field: 'isSpecialPillar', message: 'arch.pillar.fromOutline', kind: 'switch', default: false },
  ...pillarFields.map((field): ParamField<PillarSettings> => {
    const isBody = bodyFields.includes(field)
    return isBody ? field : { ...field, when: (params) => isPlaced(params) && (field.when?.(params) ?? true) }
  }),
  { ...shift, field: 'lateralAxis', message: 'arch.pillar.lateralAxis', when: isPlaced },
  { ...shift, field: 'verticalAxis', message: 'arch.pillar.verticalAxis', when: isPlaced },
]

/** An angle of the drawing by which somebody turns along an axis: the one nearest to none, since corners are square. */
export function alongAxis(angle: number): number {
  const degrees = toDegree(angle) % 90
  const least = degrees > 45 ? degrees - 90 : degrees <= -45 ? degrees + 90 : degrees
  return roundDegrees(least)
}

/**
 * A pillar for a picked point. At an axis that isn't level it takes the direction of that, else the user's own. Its middle
 * is shifted in the user's directions.
 */
export function buildPillar(settings: PillarSettings, point: Point, axisAngle: number, userAngle: number) {
  const { isSpecialPillar: _special, lateralAxis, verticalAxis, rotate, ...values } = settings
  return {
    ...defaultPillar,
    ...values,
    position: add(point, rotateVector({ x: lateralAxis, y: verticalAxis }, toRadian(userAngle))),
    rotate: roundDegrees(axisAngle || userAngle + rotate),
  }
}
