/*
 * Converts points between world coordinates and a coordinate system given by an origin and two
 * axis directions. The class supplies its stored origin and axes to two functions that also work
 * without an instance.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

export interface UcsAttrs extends ObjectAttrs {
  name?: string | null
  origin: Point
  xDir: Point
  yDir: Point
  isCurrent?: boolean
  /** Degrees. */
  currentRotate?: number
}

/** A user coordinate system. */
export class DbUCS extends DbObject<UcsAttrs> {
  static override readonly typeName = ObjectNameEnum.Ucs
  static override readonly drawingAttributeName = 'UCSs'

  get currentRotate(): number {
    const { xDir, currentRotate } = this.attrs
    // A stored angle wins, even 0. Otherwise it comes from the x axis: (0, 1) gives 90, and no
    // axis gives 0.
    return currentRotate ?? (xDir ? (Math.atan2(xDir.y, xDir.x) * 180) / Math.PI : 0)
  }
  /** It is kept in the drawing's viewport, not among the named ones. */
  get isUnnamed(): boolean {
    return !this.attrs.name
  }

  applyToUCS(point: Point): Point {
    const { origin, xDir, yDir } = this.attrs
    return transformPointToUCS(point, origin, xDir, yDir)
  }
  applyToWCS(point: Point): Point {
    const { origin, xDir, yDir } = this.attrs
    return transformPointToWCS(point, origin, xDir, yDir)
  }
}

/**
 * Length of the offset's projection on the axis; dividing by the axis length makes the axis's own
 * scale irrelevant.
 */
const along = (offset: Point, axis: Point) => (offset.x * axis.x + offset.y * axis.y) / Math.hypot(axis.x, axis.y)

export function transformPointToUCS(point?: Point, newOrigin?: Point, xAxis?: Point, yAxis?: Point): Point {
  if (!point || !newOrigin || !xAxis || !yAxis) throw new Error('Missing required input parameters.')
  const numbers = [point, newOrigin, xAxis, yAxis].flatMap((p) => [p.x, p.y])
  // The type test also catches missing coordinates, which Number.isNaN alone would let through.
  if (numbers.some((n) => typeof n !== 'number' || Number.isNaN(n)))
    throw new Error('Input parameters must be valid numbers.')
  const offset = { x: point.x - newOrigin.x, y: point.y - newOrigin.y }
  // With origin (10, 5), x axis (0, 1) and y axis (-1, 0), the point (10, 8) becomes (3, 0).
  return { x: along(offset, xAxis), y: along(offset, yAxis) }
}

export function transformPointToWCS(ucsPoint: Point, ucsOrigin: Point, ucsxAxis: Point, ucsyAxis: Point): Point {
  // Axes are used at their given length, so this reverses the other conversion for perpendicular
  // unit axes: (3, 0) above returns to (10, 8).
  return {
    x: ucsxAxis.x * ucsPoint.x + ucsyAxis.x * ucsPoint.y + ucsOrigin.x,
    y: ucsxAxis.y * ucsPoint.x + ucsyAxis.y * ucsPoint.y + ucsOrigin.y,
  }
}
