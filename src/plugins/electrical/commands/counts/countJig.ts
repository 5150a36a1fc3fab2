/*
 * Holds what the two counting commands ask alike: a selection, then a point for the table.
 * Subclasses pass their own filter to the objects question and list the questions themselves.
 * Enter on an empty selection is stopped here with a hint.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'

export interface Counted {
  objects: DbEntity[]
  position: Point
}

export const placeOfTable = { key: 'position', kind: 'point', ask: 'archElectrical.statistic.place' } as const

/** Objects, Enter, the place of a table. Without anything to count it says so. */
export abstract class CountJig<A extends Counted> extends AskJig<A> {
  protected objects(filter: (entity: DbEntity) => boolean): Question<A> {
    return {
      key: 'objects',
      kind: 'objects',
      ask: 'archElectrical.statistic.select',
      filter,
      takesSelected: true,
    } as Question<A>
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Just Enter at the objects question is held back; a step from another source goes to the base
    // class even with nothing selected.
    const isEmpty = this.question?.key === 'objects' && source === 'enter' && !this.drawing.selectSet.getSelectNum()
    if (isEmpty) this.setHint(this.text('archElectrical.statistic.nothing'))
    return !isEmpty && super.canMoveToNextStage(stage, source)
  }
}
