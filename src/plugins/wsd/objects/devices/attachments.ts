import type { ParamField } from '#common/program/paramFields.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { WaterType } from '../../names.ts'
import { amount, heightField, rotateField, symbolField } from '../../../shared/objects/fields.ts'
import { DbSymbolDevice } from '../../../shared/objects/symbolDevice.ts'

export interface AttachmentProps {
  /** Fixture units. */
  equivalent: number
  /** Litres a second. */
  flow: number
  /** Metres. */
  elevation: number
  scale: number
  angle: number
  pipeLength: number
  /** The symbol that shows it in a system diagram. */
  associateSystemId?: string
  pipelineIds: string[]
}

const common: readonly ParamField<AttachmentProps & { rotate: number }>[] = [
  heightField,
  amount('equivalent', 'wsd.object.equivalent', { default: 0.5, step: 0.5 }),
  amount('flow', 'wsd.object.flow', { unit: 'L/s', step: 0.1 }),
  amount('scale', 'word.scale', { default: 100, min: 1, max: 10_000 }),
  rotateField,
]

/** Where water is taken from a pipe, or given to it. */
export abstract class DbBaseAttachments extends DbSymbolDevice {
  static override readonly lineField = 'pipelineIds[]'
  static override readonly refs: readonly RefPath[] = lineRefs('pipelineIds[]')
  static override readonly defaultProps: object = {
    ...{ equivalent: 0.5, flow: 0, elevation: 0, scale: 100, angle: 0, pipeLength: 0, pipelineIds: [] },
  }
}

/** Taps, showers and what else takes water. */
export class DbJLattachments extends DbBaseAttachments {
  static override readonly typeName: string = WaterType.JLATTACHMENTS
  readonly fields = [...common, symbolField('wsd', '给水附件')]
}

/** Floor drains and what else gives waste water. */
export class DbPLattachments extends DbBaseAttachments {
  static override readonly typeName: string = WaterType.PLATTACHMENTS
  readonly fields = [...common, symbolField('wsd', '排水附件')]
}
