/*
 * Turns the picked curves into centre marks. The jig lets through entities for which circleOf
 * finds a circle, and onEnd then writes one mark per curve inside a single commitChanges
 * transaction. The circle is computed again at that point, so centre and radius are those the
 * curve has when the mark is made.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { attach } from '#database/entities/base/attached.ts'
import { circleOf } from '#database/entities/centerMark/centerMark.ts'
import { paperRatio } from '../../draw/paperRatio.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../../framework/commitChanges.ts'
import { SelectionJig } from '../../framework/stages/selectThenActJig.ts'

/** Beyond the circle, on paper. */
const EXTENSION = 3.5

class CenterMarkJig extends SelectionJig {
  readonly operation = 'block'
  override canOperate(entity: DbEntity): boolean {
    return circleOf(entity) !== undefined
  }
}

/** Marks the centres of circles and arcs, all of them in one step. */
export default class CreateCenterMarkCmd extends BaseCmd<{ entities: DbEntity[] }> {
  override initJig(attrs: this['attrs']): CenterMarkJig {
    return new CenterMarkJig(attrs)
  }
  /**
   * Ending without a result counts as an empty list, so no mark is made.
   */
  override onEnd({ entities = [] }: { entities?: DbEntity[] } = {}): void {
    const { drawing } = this
    drawing.selectSet.reset()
    // The paper ratio can only lengthen the arms: a ratio of 2 gives 7, while 0.5 is raised to 1
    // and leaves 3.5.
    const extension = EXTENSION * Math.max(paperRatio(drawing), 1)
    void commitChanges(this, 'CreateCenterMarkCmd', [], (transaction) => {
      for (const curve of entities) {
        const circle = circleOf(curve)
        // A curve may be destroyed by the time the transaction runs; it is skipped and the others
        // still get their marks.
        if (!circle || curve.isDestroyed()) continue
        const mark = transaction.newEntity(ObjectNameEnum.CenterMark, {
          ...newEntityAttrs(drawing),
          position: circle.center,
          rotate: this.view.coordinate.currentRotate,
          customedProps: {
            radius: circle.radius,
            targetId: curve.selId,
            leftExtension: extension,
            rightExtension: extension,
            topExtension: extension,
            bottomExtension: extension,
          },
        })
        attach(transaction, mark)
      }
    })
  }
}
