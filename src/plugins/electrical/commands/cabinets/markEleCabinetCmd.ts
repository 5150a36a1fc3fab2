/*
 * Asks for cabinets and a point, then deals out anew the numbers that these cabinets already have.
 * Sorted numbers and cabinets ordered from the point are matched by index, so no number is
 * invented or lost, and duplicates stay duplicates.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbCabinet, isDbCabinet, orderCabines } from '../../objects/cabinets/cabinet.ts'

interface Marked {
  cabinets: DbCabinet[]
  point: Point
}

class MarkEleCabinetJig extends AskJig<Marked> {
  readonly questions: readonly Question<Marked>[] = [
    { key: 'cabinets', kind: 'objects', ask: 'electrical.cabinet.select', filter: isDbCabinet, takesSelected: true },
    { key: 'point', kind: 'point', ask: 'electrical.cabinet.from' },
  ]
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const isAnswered = super.canMoveToNextStage(stage, source)
    // Enter without any cabinets chosen gets a hint that says so.
    if (!isAnswered && source === 'enter' && !this.answers.cabinets)
      this.setHint(this.text('electrical.cabinet.nothing'))
    return isAnswered
  }
}

/**
 * Compares digits as numbers: AP2 comes before AP10, which plain text order would reverse.
 */
const byNumber = new Intl.Collator('en', { numeric: true })

/** Deals the numbers of cabinets anew, the lowest to the one that is nearest to the click. One alone stands for its row. */
export default class MarkEleCabinetCmd extends BaseCmd<Marked> {
  override initJig(attrs: this['attrs']) {
    return new MarkEleCabinetJig(attrs)
  }

  override onEnd(marked?: Marked): Promise<unknown> | undefined {
    if (!marked) return undefined
    const selected = marked.cabinets.filter((cabinet) => !cabinet.isDestroyed())
    this.drawing.selectSet.reset()
    const row = selected.length === 1 ? selected[0].getIntersectCabinets() : selected
    // Locked cabinets are taken out before the deal, so they keep their numbers and nobody else
    // gets them.
    const cabinets = orderCabines(
      row.filter(({ locked }) => !locked),
      marked.point,
    )
    // Collected before the loop, which overwrites the numbers in place.
    const numbers = cabinets.map(({ customedProps }) => customedProps.number).sort(byNumber.compare)
    // The labels are child entities and change with the number, so they are handed over as well.
    const models = cabinets.flatMap((cabinet) => [cabinet, ...cabinet.childEntities()])
    return commitChanges(this, 'MarkEleCabinetCmd', models, (transaction) => {
      for (const [i, cabinet] of cabinets.entries()) {
        // With 3, 2, 1 dealt as 1, 2, 3 the middle one needs no update.
        if (cabinet.customedProps.number === numbers[i]) continue
        cabinet.editEntityByUIParams({ number: numbers[i] })
        transaction.updateEntity(cabinet)
      }
    })
  }
}
