/*
 * Turns picked main axes into attached ones or the reverse, with an automatic mode that flips
 * whatever is picked. Each pick proposes a renaming of the whole row to the base jig, which
 * previews it. An empty Enter ends the jig, and the command passes the edits to `change`.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { BaseAxisDimensionJig, byNumbering } from './baseAxisDimensionJig.ts'
import { numbersSwitched, type SwitchMode } from './counting.ts'
import { type NumberingEdit, NumberingCmd } from './numberingCmd.ts'
import type { NumberAt } from './numberPicking.ts'
import { numbersOf, withNumbers } from './rows.ts'

interface SwitchParams {
  mode: SwitchMode
  /** The other main axes close up or make room. */
  isReorder: boolean
}

const modes: readonly SwitchMode[] = ['MAIN_TO_ATTACH', 'ATTACH_TO_MAIN', 'AUTO_SWITCH']

class MainAttachSwitchJig extends BaseAxisDimensionJig<SwitchParams, NumberingEdit[]> {
  readonly fields: readonly ParamField<SwitchParams>[] = [
    {
      ...{ field: 'mode', message: 'arch.axisNumber.change', kind: 'select', default: 'MAIN_TO_ATTACH' },
      options: modes.map((value) => ({ value, message: `arch.axisNumber.${value}` })),
    },
    { field: 'isReorder', message: 'arch.axisNumber.reorder', kind: 'switch', default: false },
  ]

  protected override onPick(picked: readonly NumberAt[]): void {
    const { params, drawing } = this
    for (const [numbering, [near, far]] of byNumbering(picked)) {
      // Both ends carry the same axis, so a pick at either one is enough.
      const isPicked = (place: number) => near.has(place) || far.has(place)
      // Numbers are read from the props handed in, so picks build on each other: in 1 2 3 4,
      // attaching place 1 gives 1 1/1 3 4, and then place 3 gives 1 1/1 3 1/3.
      this.propose(numbering, (props) =>
        withNumbers(props, numbersSwitched(numbersOf(props), isPicked, params, props.multipleRule), drawing),
      )
    }
    this.show()
  }

  override onStartStage(): void {
    this.askForNumbers(`arch.axisNumber.pick.${this.params.mode}`)
  }
  protected override onParamsChanged(): void {
    // Asks again with the prompt of the new mode; earlier proposals remain.
    if (this.isRunning) this.resetStage(0)
  }
  override onEnterEmpty(): void {
    this.end(this.proposed)
  }
}

export default class MainAttachSwitchCmd extends NumberingCmd {
  protected readonly label = 'mainAttachSwitch'

  override initJig(attrs: this['attrs']) {
    return new MainAttachSwitchJig(attrs)
  }
  override onEnd(edits: NumberingEdit[] = []): Promise<unknown> {
    return this.change(edits)
  }
}
