/*
 * Runs the smart jig and stores the dimension it ends with; a cancelled jig stores nothing.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitDimension } from '../dimensionCmd.ts'
import type { NewDimension } from '../dimensionJig.ts'
import { rotated } from '../linear.ts'
import { SmartDimensionJig } from './smartDimensionJig.ts'

export default class SmartDimensionCmd extends BaseCmd<NewDimension> {
  override initJig(attrs: this['attrs']): SmartDimensionJig {
    return new SmartDimensionJig(attrs)
  }
  override onEnd(made?: NewDimension): void {
    if (!made) return
    // Beside a line the pointer chooses between two kinds.
    const isRotated = made.record.typeName === ObjectNameEnum.RotatedDimension
    // The jig's kind can still be another one when its record is rotated, so the record's type
    // decides.
    commitDimension(this, isRotated ? { ...made, kind: rotated } : made)
  }
}
