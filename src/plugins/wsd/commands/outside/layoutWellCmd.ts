/*
 * Commits what the jig hands over as one step: pipes between neighbouring places, then the wells.
 * What it has made is remembered and compared with the drawing whenever the jig asks where to go
 * on and which number comes next, so undo needs no bookkeeping here. After a commit the next
 * number goes back into the jig's parameters.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { NumberTrail, withCounted } from '../../../shared/placing/numberTrail.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import type { DbLayoutWell } from '../../objects/well/well.ts'
import type { PipelineKind } from '../../settings/kinds.ts'
import { queuePipe } from '../pipe/newPipe.ts'
import { type Laid, LayoutWellJig } from './layoutWellJig.ts'
import { isJoined, queueWells } from './wells.ts'

/** Wells in runs, with the pipes between them. Each run is a step, and goes on from the last well that stands. */
export default class LayoutWellCmd extends BaseCmd<Laid> {
  private readonly made: DbLayoutWell[] = []
  private readonly numbers = new NumberTrail()
  /** Where the last run ended, also when a well stood there already. */
  private lastEnd?: { place: Laid['from']; after?: DbLayoutWell }

  private stands(well: DbLayoutWell): boolean {
    // Compares the object itself, so a different one under the same id doesn't count.
    return this.drawing.getObject(well.selId) === well
  }
  private get standing(): DbLayoutWell | undefined {
    return this.made.findLast((well) => this.stands(well))
  }
  override initJig(attrs: this['attrs']) {
    const jig = new LayoutWellJig(attrs)
    jig.lastPlace = () => {
      // The stored end holds only while the same well is the last one standing. Once an undo
      // changes that, the run goes on from the well that is left, or from nowhere.
      const { standing, lastEnd } = this
      return lastEnd && lastEnd.after === standing ? lastEnd.place : standing?.position
    }
    jig.numberAfterUndo = () => this.numbers.afterUndo()?.number
    return jig
  }

  override onEnd(laid?: Laid): Promise<unknown> | undefined {
    const jig = this.jig as LayoutWellJig | undefined
    if (!laid || !jig) return undefined
    const { drawing } = this
    const { places, from } = laid
    const { params } = jig
    const stops = from ? [from, ...places] : places
    const look = {
      ...{ system: params.pipelineType as PipelineKind, diameter: params.pipeDiameter },
      ...{ elevation: 0, drawingRatio: symbolRatio(this) },
    }
    const first = params.wellNumber
    let next = first
    let made: DbLayoutWell[] = []
    const committed = commitChanges(this, 'LayoutWellCmd', [], (transaction) => {
      const rotate = this.view.coordinate.currentRotate
      // With from in front, stops[i] is the place just before places[i]. Without it the places are
      // no run and get no pipes.
      if (from)
        for (const [i, to] of places.entries())
          if (!isJoined(stops[i], to, drawing)) queuePipe([stops[i], to], look, transaction)
      const queued = queueWells(places, { params, rotate }, transaction)
      next = queued.next
      made = queued.wells
    })
    // Relies on the callback above having run already, since made and next are filled there. It
    // must also precede lastEnd, which asks for the last standing well.
    this.made.push(...made)
    const stands = () => made.some((well) => this.stands(well))
    if (made.length) this.numbers.add({ first, next, stands })
    this.lastEnd = { place: places.at(-1), after: this.standing }
    // A number without digits stays the same, so there is nothing to count on.
    if (made.length && next !== first) {
      const step = { drawing: drawing.id, system: params.pipelineType, first, next }
      jig.changeParams({ wellNumber: next, counted: withCounted(params.counted, step) })
    }
    return committed
  }
}
