import { BaseCmd } from '../framework/baseCmd.ts'
import type { BaseJig } from '../framework/stages/baseJig.ts'
import { AngleMeasurementJig } from './angleJig.ts'
import { AreaJig } from './areaJig.ts'
import { CoordinateJig } from './coordinateJig.ts'
import { ArcLengthJig, RadiusJig } from './curveJigs.ts'
import { DistanceJig } from './distanceJig.ts'
import type { MeasureKind } from './kinds.ts'

const jigs: Readonly<Record<MeasureKind, new (attrs: BaseCmd['attrs']) => BaseJig>> = {
  distance: DistanceJig,
  radius: RadiusJig,
  angle: AngleMeasurementJig,
  arcLength: ArcLengthJig,
  area: AreaJig,
  coordinate: CoordinateJig,
}

/** Measures, and leaves the drawing as it is. */
export default class MeasureCmd extends BaseCmd {
  override clearPreviewWhenEnded = true

  override initJig(attrs: this['attrs']) {
    const kind = Object.hasOwn(jigs, attrs.subType ?? '') ? (attrs.subType as MeasureKind) : 'distance'
    return new jigs[kind](attrs)
  }
  /** Takes back what was picked last, never a step of the drawing. */
  override undo(): void {
    this.jig?.undo?.()
  }
}
