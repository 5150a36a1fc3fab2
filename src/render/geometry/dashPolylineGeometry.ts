/*
 * Builds the shape of a band whose line type has gaps, in place of the one its base class makes,
 * and leaves handing it over to the caller. A line type must be set, as the cast does not check
 * it.
 */
import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import { addBands } from '../lines/bands.ts'
import { dashesOf, patternPeriod } from '../lines/dashes.ts'
import type { Shape } from '../meshes/mesh.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { scaleOf } from './placing.ts'
import { PolylineGeometry } from './polylineGeometry.ts'
import type { PieceTarget, Placement } from './target.ts'

/** A band with gaps. */
export class DashPolylineGeometry extends PolylineGeometry {
  override get geometryType(): GEOMETRY_TYPE {
    return GEOMETRY_TYPE.dashPolyline
  }

  protected override band(target: PieceTarget, at: Placement): Shape {
    const lineType = this.lineType as LineTypeRecord
    const period = patternPeriod(lineType, this.lineTypeScale)
    const shape = target.shape.begin('wideDash')
    // Only the registered pattern takes the scale of the placement; addBands gets the period
    // unscaled.
    const pattern = target.pattern(dashesOf(lineType), period * scaleOf(at))
    addBands(shape, this, { lineType, period, pattern, solid: target.pattern([], 1) })
    return shape
  }
}
