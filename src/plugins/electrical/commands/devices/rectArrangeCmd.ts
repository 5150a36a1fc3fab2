/*
 * Fills a rectangle with rows and columns of devices. The jig keeps no rectangle: the number of
 * points it asks for, the preview outline and the devices are each worked out from a new Rectangle
 * made of the points and the current parameters, so a changed parameter takes effect at once.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { ArrangeCmd, ArrangeJig, type Arrangement } from './arrangeJig.ts'
import { type SymbolParams, symbolField, wireFields, type WireParams } from './deviceFields.ts'
import { Rectangle, type RectParams, rectFields, rectPrompt } from './inRectangle.ts'

interface Params extends SymbolParams, WireParams, RectParams {
  /** Degrees, against the rows. */
  rotate: number
}

class RectArrangeJig extends ArrangeJig<Params> {
  readonly fields: readonly ParamField<Params>[] = [
    symbolField,
    { field: 'rotate', message: 'word.rotation', kind: 'number', default: 0, unit: '°' },
    ...rectFields<Params>(),
    ...wireFields<Params>(() => true),
  ]

  private rectangle(points: readonly Point[]): Rectangle {
    // The angle of the rows is read against the user's turned axes, so the rotation of the view is
    // added.
    return new Rectangle(points, this.params, this.params.rowAngle + this.view.coordinate.currentRotate)
  }
  protected get enough(): number {
    // A rectangle exists from two points on, so the length is checked first.
    return this.points.length > 1 && this.rectangle(this.points).asksForJumper ? 3 : 2
  }
  protected promptFor(count: number): string {
    return rectPrompt(count, this.params)
  }
  protected arrange(points: readonly Point[]): Arrangement {
    return this.rectangle(points).arrange((point, angle) => this.device(point, this.params.rotate + angle))
  }
  protected override outline(points: readonly Point[]): Placed[] {
    return this.rectangle(points).outline()
  }
}

export default class RectArrangeCmd extends ArrangeCmd {
  protected readonly label = 'RectArrangeCmd'

  override initJig(attrs: this['attrs']) {
    return new RectArrangeJig(attrs)
  }
}
