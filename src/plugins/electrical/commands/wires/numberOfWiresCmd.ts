/*
 * Puts a sign with a conductor count on each wire that is clicked. The jig has one stage: moving
 * the cursor previews the sign on the wire below it, and a click submits it and starts the stage
 * again. The command draws the submitted sign in a transaction of its own.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { drawNumberOfWires, type NumberSign, signPreview } from '../../objects/wires/numberOfWires.ts'
import { OnWireJig } from './onWireJig.ts'

interface CountParams {
  count: number
}

class NumberOfWiresJig extends OnWireJig<CountParams, NumberSign> {
  readonly fields: readonly ParamField<CountParams>[] = [
    {
      ...{ field: 'count', message: 'electrical.count', kind: 'select', default: 3 },
      options: Array.from({ length: 11 }, (_, i) => ({ value: i + 2 })),
    },
  ]

  /**
   * Count and view rotation are read at the moment of the call, so a sign already submitted is not
   * touched by later changes in the panel.
   */
  private signAt(place: Pick<NumberSign, 'wire' | 'point'>): NumberSign {
    return { ...place, count: this.params.count, layout: this.view.coordinate.currentRotate }
  }
  override onStartStage(): void {
    this.askForWire('electrical.count.wire')
  }
  override onUpdate(): void {
    // Looks up the wire without storing it in place, which is set by a click only.
    const place = this.wireAt(this.acquirePoint()?.point)
    this.setPreviewEntities('sign', place ? signPreview(this.signAt(place)) : [])
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return this.takeWire(source)
  }
  override onStopStage(): void {
    if (this.place) void this.submit(this.signAt(this.place))
    this.setPreviewEntities('sign', [])
    this.resetStage(0)
  }
}

/** Shows on wires how many conductors they have. */
export default class NumberOfWiresCmd extends BaseCmd<NumberSign> {
  override initJig(attrs: this['attrs']) {
    return new NumberOfWiresJig(attrs)
  }
  override onEnd(sign?: NumberSign): Promise<unknown> | undefined {
    // The wire may have gone between the click and the commit.
    if (!sign || sign.wire.isDestroyed()) return undefined
    return commitChanges(this, 'NumberOfWiresCmd', [sign.wire], (transaction) => {
      drawNumberOfWires(sign, transaction)
    })
  }
}
