/*
 * Joins two bars that already stand in the drawing. The jig lets two dots be selected, works out
 * the tie from their outlines and ends with that single shape, which the command then stores.
 * Where the dots are too close together the jig doesn't end but goes back to selecting, with a
 * hint.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbPolyline, isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { barCenter, type PolylineShape } from '../rebar.ts'
import { BarsCmd } from './barsCmd.ts'
import { BAR_COLOR, tensionBarBetween } from './stirrups.ts'

const outlineOf = (entity: DbEntity) => ({ dataArray: (entity as DbPolyline).dataArray() })
/**
 * The type test must come first, since outlineOf casts without checking.
 */
const isDot = (entity: DbEntity) => isDbPolyline(entity) && barCenter(outlineOf(entity)) !== undefined

/** Its hooks turn to opposite sides. */
const CROSSED = 's'

interface OneBar {
  bar: PolylineShape
}

class DrawTensionBarsBySelectJig extends BaseJig<OneBar> {
  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('structure.bars.pickDots'))
    void this.acquireSelectionSet([], undefined, {
      filterFunction: isDot,
      maxSelectionCount: 2,
      hideSelectedGripPoints: true,
      isReset: true,
    })
  }
  override canMoveToNextStage(_stage: number, _source: StepSource): boolean {
    return this.drawing.selectSet.getSelectNum() === 2
  }
  override onStopStage(): void {
    const dots = this.drawing.selectSet.data
    // The hook bends about the thicker dot: with start widths of 20 and 16 and a tie 10 wide the
    // radius is 20 + 10 / 2 = 25, so centres 50 apart or less give no tie.
    const bar = tensionBarBetween(dots.map(outlineOf), this.drawing, this.attrs.subType === CROSSED)
    // Only after the tie is worked out, which reads the dots from this selection.
    this.drawing.selectSet.reset()
    if (bar) {
      this.end({ bar })
      return
    }
    this.resetStage(0)
    this.setHint(this.text('structure.bars.noRoom'))
  }
  override onEnterEmpty(): void {
    this.cancel()
  }
}

/** A tie between two bars that are drawn already. */
export default class DrawTensionBarsBySelectCmd extends BarsCmd<OneBar> {
  protected readonly label = 'DrawTensionBarsBySelectCmd'

  override initJig(attrs: this['attrs']) {
    return new DrawTensionBarsBySelectJig(attrs)
  }
  override onEnd(result?: OneBar): void {
    if (!result) return
    const { bar } = result
    // Only the tie with both hooks on one side gets BAR_COLOR; a crossed one is stored as it was
    // built.
    this.again(this.store([this.attrs.subType === CROSSED ? bar : { ...bar, color: BAR_COLOR }]))
  }
}
