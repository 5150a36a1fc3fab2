/*
 * Lets the user hide, show or toggle single axis numbers by picking them. Picks become proposals
 * on the base jig, which draws the outcome at once. Hidden numbers are drawn faintly and can be
 * picked too, since otherwise they could not be brought back. An empty Enter ends the jig with the
 * gathered edits, and the command passes them to `change`.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbAxisDimension } from '../../../objects/annotation/axis/axisDimension.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { bubblesOf, sides, withAll } from '../../../objects/annotation/axis/bubbles.ts'
import { BaseAxisDimensionJig, byNumbering } from './baseAxisDimensionJig.ts'
import { type NumberingEdit, NumberingCmd } from './numberingCmd.ts'
import type { NumberAt } from './numberPicking.ts'
import { isShown, withShown } from './rows.ts'

interface HideAndShowParams {
  mode: 'hide' | 'show' | 'toggle'
  /** At both ends of the axis. */
  isDouble: boolean
}

/** Hidden numbers show through while one chooses. */
const FAINT = 70

class AxisHideAndShowJig extends BaseAxisDimensionJig<HideAndShowParams, NumberingEdit[]> {
  readonly fields: readonly ParamField<HideAndShowParams>[] = [
    {
      ...{ field: 'mode', message: 'arch.axisNumber.mode', kind: 'select', default: 'hide' },
      options: ['hide', 'show', 'toggle'].map((value) => ({ value, message: `arch.axisNumber.mode.${value}` })),
    },
    { field: 'isDouble', message: 'arch.axisNumber.isDouble', kind: 'switch', default: false },
  ]

  /**
   * The base accepts opacity 0 alone, which would leave hidden numbers out of reach.
   */
  protected override canPick(): boolean {
    return true
  }
  protected override shown(numbering: DbAxisDimension): AxisDimensionProps {
    const props = this.propsOf(numbering)
    if (sides.every((side) => bubblesOf(props, side).every(isShown))) return props
    return withAll(props, (bubble) =>
      isShown(bubble) ? bubble : { ...bubble, from: { ...bubble.from, opacity: FAINT } },
    )
  }

  protected override onPick(picked: readonly NumberAt[]): void {
    const { mode, isDouble } = this.params
    for (const [numbering, places] of byNumbering(picked)) {
      const both = new Set([...places[0], ...places[1]])
      const props = this.propsOf(numbering)
      for (const side of sides) {
        const meant = isDouble ? both : places[side]
        const bubbles = bubblesOf(props, side)
        for (const place of meant) {
          // Read from the props as they were before this pick. With `isDouble`, toggling looks at
          // either end by itself: an axis shown at one end and hidden at the other swaps them. A
          // place without a bubble counts as hidden and is switched on.
          const isOn = mode === 'toggle' ? !(bubbles[place] && isShown(bubbles[place])) : mode === 'show'
          this.propose(numbering, (now) => withShown(now, side, (one) => one === place, isOn))
        }
      }
    }
    this.show()
  }

  override onStartStage(): void {
    this.askForNumbers(`arch.axisNumber.${this.params.mode}`)
  }
  /**
   * The prompt names the mode, so it is asked anew; what was proposed under the former mode stays.
   */
  protected override onParamsChanged(): void {
    if (this.isRunning) this.resetStage(0)
  }
  override onEnterEmpty(): void {
    this.end(this.proposed)
  }
}

export default class AxisHideAndShowCmd extends NumberingCmd {
  protected readonly label = 'AxisHideAndShowCmd'

  override initJig(attrs: this['attrs']) {
    return new AxisHideAndShowJig(attrs)
  }
  override onEnd(edits: NumberingEdit[] = []): Promise<unknown> {
    return this.change(edits)
  }
}
