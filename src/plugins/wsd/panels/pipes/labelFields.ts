import type { ParamField } from '#common/program/paramFields.ts'
import { amount, rotateField, symbolField, yesNo } from '../../../shared/objects/fields.ts'

/** What the plain panels of commands for pipes ask for. */

/** Equipment that is put on a pipe. */
export interface PipeBlockParams {
  symbolId: string
  scale: number
  /** Against its pipe. */
  rotate: number
  /** The pipe ends at the symbol and goes on behind it. */
  shieldingLine: boolean
}

export const pipeBlockFields: readonly ParamField<PipeBlockParams>[] = [
  symbolField('wsd', '设备'),
  amount('scale', 'word.scale', { default: 1, min: 0.01, max: 1000, step: 0.1 }),
  rotateField,
  { ...yesNo('shieldingLine', 'wsd.jl.shieldingLine'), default: true },
]

/** How a pipe tells its size. */
export const PipeDiameterDimensionType = {
  /** In the line of the pipe. */
  ONLINE: 'online',
  BESIDE: 'beside',
  /** An object of its own, at the end of a leader. */
  LEAD: 'lead',
} as const
export type PipeDiameterDimensionType = (typeof PipeDiameterDimensionType)[keyof typeof PipeDiameterDimensionType]

export const PipeDiameterDimensionPositionType = {
  /** Where the pointer is. */
  FREE: 'free',
  LEFTTOP: 'leftTop',
  RIGHTBOTTOM: 'rightBottom',
} as const
export type PipeDiameterDimensionPositionType =
  (typeof PipeDiameterDimensionPositionType)[keyof typeof PipeDiameterDimensionPositionType]

export interface SinglePipeDiameterParams {
  dimStyle: PipeDiameterDimensionType
  positionType: PipeDiameterDimensionPositionType
  /** On paper. */
  textHeight: number
}

const optionsOf = (values: object, prefix: string) =>
  Object.values(values).map((value: string) => ({ value, message: `${prefix}.${value}` }))
const textHeight = amount('textHeight', 'noun.property.textHeight', { default: 3.5, min: 0.5, max: 100, step: 0.5 })

export const singlePipeDiameterFields: readonly ParamField<SinglePipeDiameterParams>[] = [
  {
    ...{ field: 'dimStyle', message: 'wsd.pipeLabel.style', kind: 'select', default: PipeDiameterDimensionType.BESIDE },
    options: optionsOf(PipeDiameterDimensionType, 'wsd.pipeLabel'),
  },
  {
    ...{ field: 'positionType', message: 'wsd.pipeLabel.side', kind: 'select' },
    ...{ default: PipeDiameterDimensionPositionType.FREE, when: ({ dimStyle }) => dimStyle !== 'online' },
    options: optionsOf(PipeDiameterDimensionPositionType, 'wsd.pipeLabel'),
  },
  textHeight,
]

export interface PipeLengthParams {
  type: 'add' | 'delete'
  prefix: string
  decimals: number
  /** On paper. */
  textHeight: number
}

const isAdded = ({ type }: PipeLengthParams) => type === 'add'

export const pipeLengthFields: readonly ParamField<PipeLengthParams>[] = [
  {
    ...{ field: 'type', message: 'wsd.pipeLabel.task', kind: 'select', default: 'add' },
    options: ['add', 'delete'].map((value) => ({ value, message: `wsd.pipeLabel.${value}` })),
  },
  { field: 'prefix', message: 'wsd.pipeLabel.prefix', kind: 'text', default: 'L=', when: isAdded },
  {
    ...{ field: 'decimals', message: 'wsd.pipeLabel.decimals', kind: 'select', default: 2, when: isAdded },
    options: [0, 1, 2, 3].map((value) => ({ value })),
  },
  { ...textHeight, when: isAdded },
]

/** A length in millimetres as its label tells it, in metres. */
export const pipeLengthText = (length: number, { prefix, decimals }: Pick<PipeLengthParams, 'prefix' | 'decimals'>) =>
  `${prefix}${Number((length / 1000).toFixed(decimals))}m`
