/*
 * Asks for closed outlines, finds the texts in and around them, and draws a cross at each centre
 * and a symbol for the resultant. The jig gathers the selection and does the sums with the help of
 * forces.ts; the command receives finished records, sets their layer and commits them. When the
 * forces add up to nothing, the jig asks again instead of ending.
 */
import { startAgain } from '#commands/draw/startAgain.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { expandBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { LayerFuncEnum } from '../../names.ts'
import { type Drawn, queueDrawn } from '../../shared/drawn.ts'
import { carriesForce, createResultForce, createSingleCentroid, forcesOn, resultantOf, textIn } from './forces.ts'

interface Symbols {
  singleCentroid: Drawn[]
  resultantForce: Drawn[]
}

class FindResultantForceJig extends BaseJig<Symbols> {
  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, UpdateSelectedModelsTips: true })
    this.setMessage(this.text('structure.resultantForce.select'))
    void this.acquireSelectionSet([], undefined, { filterFunction: carriesForce, cancelWithoutSelection: true })
  }
  /**
   * Picking an outline only adds to the choice; Enter alone closes it, as the sum needs all
   * outlines at once.
   */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
  override onStopStage(): void {
    const { drawing } = this
    const outlines = drawing.selectSet.data
    const boxes = outlines.map((outline) => outline.bbox())
    // The longest side of any box. Texts may stand beside their outline, so the search goes
    // further than the outlines do; a circle of radius 60 gives 120, while isTextInEnt accepts a
    // start up to 60 outside its edge.
    const reach = Math.max(...boxes.map(({ minX, minY, maxX, maxY }) => Math.max(maxX - minX, maxY - minY)))
    const near = entitiesHere(drawing, expandBbox(mergeBboxArray(boxes), reach))
    const forces = forcesOn(
      outlines,
      near.flatMap((entity) => textIn(entity) ?? []),
    )
    const resultant = resultantOf(forces)
    // Another choice of outlines may do.
    if (!resultant) {
      drawing.selectSet.reset()
      this.resetStage(0)
      this.setHint(this.text('structure.resultantForce.none'))
      return
    }
    // Outlines without a text get their cross as well, though they add nothing to the resultant.
    this.end({
      singleCentroid: forces.flatMap(({ center }) => createSingleCentroid(center)),
      resultantForce: createResultForce(drawing, resultant.center, resultant.force),
    })
  }
}

/** Marks the centres of outlines, and where the sum of the forces written in them would stand. */
export default class ResultantForceCmd extends BaseCmd<Symbols> {
  override initJig(attrs: this['attrs']) {
    return new FindResultantForceJig(attrs)
  }
  override onEnd(symbols?: Symbols): void {
    if (!symbols) return
    this.drawing.selectSet.reset()
    // The records come without a layer; marks and resultant both go on the one for dimensions.
    const records = [...symbols.singleCentroid, ...symbols.resultantForce].map((record) => ({
      ...record,
      layer: LayerFuncEnum.PUB_DIM,
    }))
    startAgain(
      this,
      {},
      commitChanges(this, 'ResultantForceCmd', [], (transaction) => void queueDrawn(transaction, records)),
    )
  }
}
