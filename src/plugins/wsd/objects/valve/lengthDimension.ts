/*
 * Labels a line with its length, which tellOf measures along the axis and textOf hands to the
 * formatter of the pipe panel.
 */
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { WaterType } from '../../names.ts'
import { pipeLengthText } from '../../panels/pipes/labelFields.ts'
import { DbPipeLabel, type PipeLabelProps } from './pipeLabel.ts'

export interface LengthDimensionProps extends PipeLabelProps {
  /** Of its pipe, in millimetres. */
  length: number
  prefix: string
  decimals: number
}

/** Tells how long a pipe is. */
export class DbPipeLengthDimension extends DbPipeLabel<LengthDimensionProps> {
  static override readonly typeName: string = WaterType.PIPE_LENGTH_DIMENSION
  static override readonly defaultProps: object = { ...DbPipeLabel.defaultProps, length: 0, prefix: 'L=', decimals: 2 }

  /**
   * Needs nothing but an axis, so it makes no check for a water pipe as the diameter label does.
   */
  override tellOf({ axis }: ConnectionLine): Partial<LengthDimensionProps> {
    return { length: axis.getLength() }
  }
  protected textOf(props: LengthDimensionProps): string {
    // The props go in twice: once for the length, once for the prefix and decimals that shape the
    // text.
    return pipeLengthText(props.length, props)
  }
}

export const isDbPipeLengthDimension = (object: unknown): object is DbPipeLengthDimension =>
  object instanceof DbPipeLengthDimension
