/*
 * Changes what a position mark tells. The jig doesn't touch the mark itself: it ends with a
 * function, and the command's onEnd runs that function on the mark inside a commit. When the
 * command has no mark yet, a first pass of the stage has one selected, and the `mark` getter then
 * finds it in the select set. The next pass asks for a point, unless the keyword ends the jig at
 * once with a change of type.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import { POSITION_TYPE } from '../../../objects/annotation/position/coordinates.ts'
import {
  type DbPositionDimension,
  isDbPositionDimension,
} from '../../../objects/annotation/position/positionDimension.ts'
import { ArchCmd } from '../../shared/archCmd.ts'

type Change = (mark: DbPositionDimension) => void

/** Asks for the mark, unless there is one, and for the coordinates that it is to tell, or for those of the other system. */
class UpdatePositionDimensionJig extends BaseJig<Change> {
  private get command(): UpdatePositionDimensionCmd {
    return this.attrs.cmd as unknown as UpdatePositionDimensionCmd
  }

  private isSelecting = false

  override onStartStage(): void {
    const { mark } = this.command
    // Kept for onStopStage. By then the selection has given the command a mark, so asking for it
    // again would take the selecting pass for the pointing one.
    this.isSelecting = !mark
    this.setCursor(mark ? 'cross' : 'rect')
    this.setUserInputControls({ PressEnterToCancelJig: true, DrawAcquireInputLine: false, ReserveMessageOnly: !mark })
    if (mark) {
      this.setMessage(this.text('arch.positionDimension.enterPosition'), [this.switchMode])
      return
    }
    this.setMessage(this.text('arch.positionDimension.selectMark'))
    void this.acquireSelectionSet([], undefined, {
      ...{ filterFunction: isDbPositionDimension, maxSelectionCount: 1, onlySelectByClick: true, isReset: true },
      ...{ cancelWithoutSelection: true, hideSelectedGripPoints: true },
    })
  }
  private readonly switchMode: Keyword = {
    ...{ intlId: 'arch.positionDimension.switchMode', abbreviation: 'A', skipEnter: true },
    handle: () =>
      this.end((mark) => {
        const { construction, measure } = POSITION_TYPE
        // The type is read off the text: 'X=12' changes to construction, a text with any other
        // beginning to measure.
        mark.changePositionType(mark.attrs.topText.startsWith('X') ? construction : measure)
      }),
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'click' || !!this.values.typed
  }
  override onStopStage(): void {
    if (this.isSelecting) {
      this.resetStage(1)
      return
    }
    const point = this.acquirePoint()?.point
    // Without a point the jig ends with undefined, and onEnd then commits nothing.
    this.end(point && ((mark) => mark.updateTextByPosition(point)))
  }
}

/** Of the mark that was clicked twice, is named by `entityId` or selected. */
export default class UpdatePositionDimensionCmd extends ArchCmd<Change> {
  protected readonly label = 'UpdateWallCmd'

  get mark(): DbPositionDimension | undefined {
    const { entityId, entity } = this.attrs
    // A mark handed over as `entity` goes before `entityId` and the selection. If it is destroyed
    // the result is undefined, without falling back on those two.
    if (isDbPositionDimension(entity)) return entity.isDestroyed() ? undefined : entity
    const found = entityId ? this.drawing.getObject(entityId) : this.drawing.selectSet.data.find(isDbPositionDimension)
    return isDbPositionDimension(found) ? found : undefined
  }
  override initJig(attrs: this['attrs']) {
    return new UpdatePositionDimensionJig(attrs)
  }
  override onEnd(change?: Change): Promise<unknown> | undefined {
    const { mark } = this
    if (!change || !mark) return undefined
    return this.commit(
      (transaction) => {
        change(mark)
        transaction.updateEntity(mark)
      },
      [mark],
    )
  }
}
