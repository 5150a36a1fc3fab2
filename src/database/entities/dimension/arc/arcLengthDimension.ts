import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, distance, pointTowards } from '#geometry/base/vec.ts'
import { DbPointAngularDimension } from '../angular/angularDimension.ts'
import { type Opening, placedBetween } from '../angular/opening.ts'
import type { ArcDimensionAttrs } from '../record.ts'
import * as steps from '../recordSteps.ts'
import { GeoArcLengthDimension } from './geoArcLength.ts'

const Grip = { text: 0, arc: 1 } as const

/** Measures the length of an arc, or of a part of it. It stands on the arc like the dimension of its angle. */
export class DbArcLengthDimension extends DbPointAngularDimension {
  static override readonly typeName: string = ObjectNameEnum.ArcLengthDimension
  static override readonly drawingAttributeName: string = 'arcLengthDimensions'
  static override readonly measuredPoints = []

  override toGeoDimension(): GeoArcLengthDimension {
    return new GeoArcLengthDimension(this.attrs, this.context)
  }
  protected override get measuresLength(): boolean {
    return true
  }

  protected override get draggedKeys(): readonly string[] {
    return ['linePoint1', 'linePoint2']
  }
  /** What is measured stays on its circle. */
  override moveGripPointsAt(index: number, newPos: Point): void {
    const { centerPoint, linePoint1 } = this.attrs
    const isEnd = index !== Grip.text && index !== Grip.arc
    const point = isEnd ? pointTowards(centerPoint, newPos, distance(centerPoint, linePoint1)) : newPos
    super.moveGripPointsAt(index, point)
  }
  override moveTextPt(newPos: Point): void {
    const { originArc } = this.geo as GeoArcLengthDimension
    if (!this.angle.isInSweep(newPos, originArc)) {
      super.moveTextPt(newPos)
      return
    }
    const next = { ...this.attrs, arcPoint: copyPoint(newPos) }
    steps.translateText(next, copyPoint(newPos), this.attrs.textPt)
    this.redraw(next)
  }

  /** Keeps its distance from the arc; inside, a smaller arc must not push it beyond the centre. */
  protected override placedIn(opening: Opening): Partial<ArcDimensionAttrs> {
    const { centerPoint, linePoint1 } = this.attrs
    const { originArc } = this.geo as GeoArcLengthDimension
    const before = distance(centerPoint, linePoint1)
    const after = distance(opening.center, opening.legs[0])
    const away = (d: number) => (d < before ? (d * after) / before : d - before + after)
    return placedBetween({ attrs: this.attrs, dimArc: originArc }, opening, away)
  }
}
