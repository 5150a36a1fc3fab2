/*
 * Asks for one hatch and then for closed curves within it, and adds these to the hatch as holes in
 * a single commit. The filter of the second question reads the answer to the first, so their order
 * matters. onEnd tests the hatch and the curves once more before it cuts.
 */
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { addHole, isOutline, isHatch, isWithin } from './hatchHoles.ts'

interface Asked {
  hatch: DbHatch[]
  outlines: DbCurve[]
}

class AddHoleJig extends AskJig<Asked> {
  readonly questions: readonly Question<Asked>[] = [
    {
      ...{ key: 'hatch', kind: 'objects', ask: 'arch.addhole.hatch', takesSelected: true },
      filter: isHatch,
      options: { maxSelectionCount: 1, onlySelectByClick: true, cancelWithoutSelection: true },
    },
    {
      ...{ key: 'outlines', kind: 'objects', ask: 'arch.addhole.closedPolyline' },
      filter: (entity) => isOutline(entity) && isWithin((this.answers.hatch as DbHatch[])[0], entity),
      options: { onlySelectByClick: true, cancelWithoutSelection: true },
    },
  ]
}

/** Cuts closed curves out of a hatch, which is selected afterwards. */
export default class AddHoleCmd extends ArchCmd<Asked> {
  protected readonly label = 'AddHoleCmd'

  override initJig(attrs: this['attrs']) {
    return new AddHoleJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(asked?: Asked): Promise<unknown> | undefined {
    const [hatch] = asked?.hatch ?? []
    // Without answers, or when the hatch has been destroyed since, neither the drawing nor the
    // selection is touched.
    if (!asked || !hatch || hatch.isDestroyed()) return undefined
    const done = this.commit(
      (transaction) => {
        // The test runs before each cut, after the earlier curves of the same pass were added. A
        // curve that fails it is skipped and the others still go in.
        for (const outline of asked.outlines) if (isWithin(hatch, outline)) addHole(hatch, outline)
        transaction.updateEntity(hatch)
      },
      [hatch],
    )
    // The selection doesn't wait for the commit, whose promise goes back to the caller.
    this.drawing.selectSet.reset()
    this.drawing.selectSet.addEntities([hatch])
    return done
  }
}
