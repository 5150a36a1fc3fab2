/*
 * Labels a water pipe with its size. The prefix and the diameter are read from the pipe in tellOf
 * and joined by textOf, so "DN" and 100 read "DN100". The box of the pipe's own text goes to
 * isRepeated in the base class, which then counts a label close to that text as a repetition.
 */
import type { Bbox } from '#geometry/base/types.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { WaterType } from '../../names.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../pipe/waterPipe.ts'
import { DbPipeLabel, type PipeLabelProps } from './pipeLabel.ts'

export interface DiameterDimensionProps extends PipeLabelProps {
  /** Those of its pipe. */
  prefix: string
  diameter: number
}

/** Tells the size of a pipe. */
export class DbPipeDiameterDimension extends DbPipeLabel<DiameterDimensionProps> {
  static override readonly typeName: string = WaterType.DbPipeDiameterDimension
  static override readonly defaultProps: object = { ...DbPipeLabel.defaultProps, prefix: 'DN', diameter: 0 }

  override tellOf(line: ConnectionLine): Partial<DiameterDimensionProps> | undefined {
    if (!isDbWaterPipe(line)) return undefined
    const { prefix, diameter } = line.customedProps
    // An empty prefix becomes "DN" too, which ?? would let through.
    return { prefix: prefix || 'DN', diameter }
  }
  protected override ownTextOf(pipe: DbWaterPipe): Bbox | undefined {
    return pipe.getMultiText()?.bbox()
  }
  protected textOf({ prefix, diameter }: DiameterDimensionProps): string {
    return `${prefix}${diameter}`
  }
}
