/*
 * Asks for a hatch that has holes and for a point in one of them, then takes the loop of that hole
 * out of the hatch. The same lookup serves twice: it refuses a point outside the holes, and in
 * onEnd it finds the index again on the hatch as it is by then.
 */
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import type { Point } from '#geometry/base/types.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { holeAt, isHatch, removeHole } from './hatchHoles.ts'

interface Asked {
  hatch: DbHatch[]
  point: Point
}

/**
 * Compared with undefined because 0 is a valid index.
 */
const isInHole = (point: Point, { hatch }: Asked) => holeAt(hatch[0], point) !== undefined

class DelHoleJig extends AskJig<Asked> {
  readonly questions: readonly Question<Asked>[] = [
    {
      ...{ key: 'hatch', kind: 'objects', ask: 'arch.delhole.hatch', takesSelected: true },
      filter: (entity) => isHatch(entity) && entity.getGraphics().some(({ holes }) => holes.length > 0),
      options: { maxSelectionCount: 1, onlySelectByClick: true, cancelWithoutSelection: true },
    },
    {
      ...{ key: 'point', kind: 'point', ask: 'arch.delhole.point' },
      // Undefined accepts the point, while a text is the message for refusing it.
      refuse: (point: Point, answers: Asked) => (isInHole(point, answers) ? undefined : 'arch.delhole.noHole'),
    },
  ]
}

/** Fills a hole of a hatch again. */
export default class DelHoleCmd extends ArchCmd<Asked> {
  protected readonly label = 'DelHoleCmd'

  override initJig(attrs: this['attrs']) {
    return new DelHoleJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(asked?: Asked): Promise<unknown> | undefined {
    const [hatch] = asked?.hatch ?? []
    const index = asked && hatch && !hatch.isDestroyed() ? holeAt(hatch, asked.point) : undefined
    // Covers a cancelled command, a destroyed hatch and a point that no longer lies in a hole.
    if (index === undefined) return undefined
    return this.commit(
      (transaction) => {
        // The index counts the loops as they were before the removal, so it is good for this one
        // removal only.
        removeHole(hatch, index)
        transaction.updateEntity(hatch)
      },
      [hatch],
    )
  }
}
