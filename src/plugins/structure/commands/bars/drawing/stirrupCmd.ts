/*
 * Draws a rectangular stirrup from two opposite corners, with the number of legs as a parameter.
 * The jig ends with the options and not with shapes; the command builds the shapes from them once
 * more and queues them in one transaction with their layers.
 */
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import type { Point } from '#geometry/base/types.ts'
import { queueDrawn } from '../../../shared/drawn.ts'
import { BarsCmd, BarsJig } from './barsCmd.ts'
import { createStirrup, type StirrupOptions } from './stirrups.ts'

interface StirrupParams {
  legs: number
}
const prompts = ['cmd.rectangle.firstCorner', 'cmd.rectangle.otherCorner']

class StirrupJig extends BarsJig<StirrupOptions, StirrupParams> {
  override readonly fields = [
    { field: 'legs', message: 'structure.bars.legs', kind: 'number', default: 2, min: 2, max: 50, step: 1 },
  ] as const

  protected nextPoint(count: number): string | undefined {
    return prompts[count]
  }
  override onStartStage(): void {
    super.onStartStage()
    this.setUserInputControls({ OppositeCorner: this.points.length > 0 })
  }
  /**
   * The number of legs is made whole, because createStirrup spaces the inner ties by it: 4 legs
   * give ties at 1/3 and 2/3 of the width. The angle is that of the current view, so the rectangle
   * lies along its axes.
   */
  private optionsOf(points: readonly Point[]): StirrupOptions {
    return { points, legs: Math.round(this.params.legs), angle: this.view.coordinate.currentAngle }
  }
  protected shapesOf(points: readonly Point[]) {
    return points.length > 1 ? createStirrup(this.optionsOf(points), this.drawing) : []
  }
  /**
   * Builds the shapes just to learn whether the stirrup has room; an empty list means no result.
   */
  protected resultOf(points: readonly Point[]): StirrupOptions | undefined {
    return this.shapesOf(points).length ? this.optionsOf(points) : undefined
  }
}

const look = { color: '1', lineType: 'Continuous', lineWeight: -3 }
const [ring, legs] = ['S-DETL-REINL', 'S-DETL-REIND'].map((name) => ({ ...look, name }))

/** The stirrup of a rectangular section, with legs between its sides. */
export default class StirrupCmd extends BarsCmd<StirrupOptions> {
  protected readonly label = 'Stirrup'

  override initJig(attrs: this['attrs']) {
    return new StirrupJig(attrs)
  }
  override onEnd(options?: StirrupOptions): void {
    if (!options) return
    // Relies on createStirrup putting the stirrup first: index 0 goes to the ring layer, each
    // later shape to that of the legs.
    const shapes = createStirrup(options, this.drawing).map((shape, i) => ({ ...shape, layer: i ? legs : ring }))
    const committed = this.commit((transaction) => {
      for (const layer of [ring, legs]) upsertLayerByAttrs(transaction, layer)
      queueDrawn(transaction, shapes)
    })
    this.again(committed)
  }
}
