/*
 * Runs the baseline stage and stores the dimensions it hands over. An undo during the command goes
 * to the stage, which takes back its last dimension; at the end all records are queued in one
 * commit.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { queueDimension } from '../dimensionCmd.ts'
import { rotated } from '../linear.ts'
import { BaselineDimensionJig, type BaselineDimensions } from './baselineDimensionJig.ts'

export default class BaselineDimensionCmd extends BaseCmd<BaselineDimensions> {
  override initJig(attrs: this['attrs']): BaselineDimensionJig {
    return new BaselineDimensionJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override onEnd({ dims }: Partial<BaselineDimensions> = {}): void {
    // The stage hands over nothing when no dimension was made, and then there is no commit.
    if (!dims?.length) return
    void commitChanges(this, 'BaselineDimensionCmd', [], (transaction) => {
      for (const record of dims) queueDimension(this, transaction, { kind: rotated, record, picked: [] })
    })
  }
}
