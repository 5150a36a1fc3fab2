/*
 * Draws a dot at each clicked point. The jig makes the shapes for the preview and for the result
 * in the same way, and the command stores those it is handed without making them again.
 */
import type { Point } from '#geometry/base/types.ts'
import { makeMuscleCamp, type PolylineShape } from '../rebar.ts'
import { BarsCmd, BarsJig } from './barsCmd.ts'

interface Dots {
  campEnts: PolylineShape[]
}

class DrawMuscelCampJig extends BarsJig<Dots> {
  protected override get enough() {
    return 1
  }

  protected nextPoint(): string {
    return 'structure.bars.dot'
  }
  protected shapesOf(points: readonly Point[]) {
    return points.map((point) => makeMuscleCamp(point, this.drawing))
  }
  /**
   * There is a result for any points, so `finish` never comes to its hint about missing room.
   */
  protected resultOf(points: readonly Point[]): Dots {
    return { campEnts: this.shapesOf(points) }
  }
  /** Each click has made one. */
  override confirmed(): Dots | undefined {
    // Without a point there is nothing to hand over, and `onEnd` stores nothing for undefined.
    return this.points.length ? this.resultOf(this.points) : undefined
  }
}

/** The dots of longitudinal bars, one for each click. */
export default class DrawMuscelCampCmd extends BarsCmd<Dots> {
  protected readonly label = 'DrawMuscelCampCmd'

  override initJig(attrs: this['attrs']) {
    return new DrawMuscelCampJig(attrs)
  }
  override onEnd(dots?: Dots): void {
    if (dots) void this.store(dots.campEnts)
  }
}
