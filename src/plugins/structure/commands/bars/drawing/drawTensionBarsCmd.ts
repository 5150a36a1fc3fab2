/*
 * Draws a tie between two picked points, together with a bar at each of them. The shapes the jig
 * gives for its points and those the command stores both come from shapesIn, so they agree in
 * content and colour.
 */
import type { Point } from '#geometry/base/types.ts'
import { BarsCmd, BarsJig } from './barsCmd.ts'
import { BAR_COLOR, makeTensionBars, type TensionBars } from './stirrups.ts'

const prompts = ['structure.pickTensionBarsStart', 'structure.pickTensionBarsEnd']

const shapesIn = ({ muscelCampEnts, tensionBarsEnts }: TensionBars) => [
  ...muscelCampEnts,
  ...tensionBarsEnts.map((bar) => ({ ...bar, color: BAR_COLOR })),
]

class DrawTensionBarsJig extends BarsJig<TensionBars> {
  protected nextPoint(count: number): string | undefined {
    return prompts[count]
  }
  /**
   * With one point there is no second, and so no result. Two points give none either unless they
   * lie more than two hook radii apart.
   */
  protected resultOf([first, second]: readonly Point[]): TensionBars | undefined {
    return second && makeTensionBars(first, second, this.drawing)
  }
  protected shapesOf(points: readonly Point[]) {
    const bars = this.resultOf(points)
    return bars ? shapesIn(bars) : []
  }
}

/** A tie across a section, with the bar at each of its ends. */
export default class DrawTensionBarsCmd extends BarsCmd<TensionBars> {
  protected readonly label = 'DrawTensionBarsCmd'

  override initJig(attrs: this['attrs']) {
    return new DrawTensionBarsJig(attrs)
  }
  override onEnd(bars?: TensionBars): void {
    if (bars) this.again(this.store(shapesIn(bars)))
  }
}
