/*
 * Draws a stirrup as a polygon through clicked corners. The jig answers with the corners alone,
 * and the command creates the shapes from them again to store them.
 */
import type { Point } from '#geometry/base/types.ts'
import { BarsCmd, BarsJig } from './barsCmd.ts'
import { createStirrup } from './stirrups.ts'

interface Corners {
  newPoint: Point[]
}
/**
 * Preview and stored shape share these options, so that both come out alike.
 */
const asDrawn = { ignoreProtectionLayer: true, isPolygon: true }

class ClickStirrupJig extends BarsJig<Corners> {
  /**
   * Fewer than three corners enclose no area.
   */
  protected override get enough() {
    return 3
  }

  protected nextPoint(): string {
    return 'structure.bars.corner'
  }
  protected shapesOf(points: readonly Point[]) {
    return createStirrup({ points }, this.drawing, asDrawn)
  }
  protected resultOf(newPoint: readonly Point[]): Corners | undefined {
    // Without shapes there is no result, and `finish` then takes back the last point.
    return this.shapesOf(newPoint).length ? { newPoint: [...newPoint] } : undefined
  }
}

/** A stirrup through the points that are clicked. */
export default class ClickStirrupCmd extends BarsCmd<Corners> {
  // Undo lists of stored drawings have it with the blank.
  protected readonly label = 'ClickStirrupCmd '

  override initJig(attrs: this['attrs']) {
    return new ClickStirrupJig(attrs)
  }
  override onEnd(corners?: Corners): void {
    // Only the first of the created shapes is stored.
    if (corners) this.again(this.store(createStirrup({ points: corners.newPoint }, this.drawing, asDrawn).slice(0, 1)))
  }
}
