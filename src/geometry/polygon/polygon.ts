import { GeoEntity, GeoType } from '../curve/curve.ts'
import { mirrorInLine } from '../line/lineMath.ts'
import * as math from './polygonMath.ts'
import type { Point } from '../base/types.ts'

export { filterPoints } from './polygonMath.ts'

/** Coverage this near 0 or 100 percent is rounding. */
const RATIO_TOL = 1e-6

/** A ring of points; the edge from the last to the first is implied. */
export class GeoPolygon extends GeoEntity {
  static readonly pointInPolygon = math.pointInPolygon
  static readonly convexHull = math.convexHull

  /** Mirrors the polygon in place; it keeps its first point and its turning direction. */
  static mirror(polygon: GeoPolygon, p1: Point, p2: Point): void {
    const [first, ...others] = polygon.points.map((p) => mirrorInLine(p1, p2, p))
    if (first) polygon.points = [first, ...others.reverse()]
  }

  constructor(public points: Point[]) {
    super()
  }

  override get geoType(): GeoType {
    return GeoType.Polygon
  }

  getArea(): number {
    return math.polygonArea(this.points)
  }

  /** The percentage of this polygon that the region covers: exactly 0 when they are apart, exactly 100 when all. */
  overlapAreaRatioOfSelf(region: Point[]): number {
    const area = this.getArea()
    if (area === 0) return 0
    const percent = (100 * math.sharedArea(this.points, region)) / area
    if (percent < RATIO_TOL) return 0
    return percent > 100 - RATIO_TOL ? 100 : percent
  }

  /** Whether the point lies inside the polygon with the coordinates x0, y0, x1, y1, … */
  pointInTriangle(coordinates: readonly number[], point: Point): boolean {
    const ring: Point[] = []
    for (let i = 0; i + 1 < coordinates.length; i += 2) ring.push({ x: coordinates[i], y: coordinates[i + 1] })
    return math.pointInPolygon(point, ring)
  }
}

/** The part of the subject inside the clip polygon, which must be convex and run counter-clockwise. */
export function sutherlandHodgman(subject: GeoPolygon, clip: GeoPolygon): GeoPolygon | undefined {
  const points = math.clipPolygon(subject.points, clip.points)
  return points.length ? new GeoPolygon(points) : undefined
}
