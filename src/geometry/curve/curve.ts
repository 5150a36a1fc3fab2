import { normalizeDegrees, normalizeRadian, toDegree, toRadian } from '../base/angle.ts'
import type { Bbox, Point, Rect, SnapResult } from '../base/types.ts'
import { distance } from '../base/vec.ts'

export { normalizeRadian } from '../base/angle.ts'

export const GeoType = {
  Default: 0,
  Arc: 1,
  Bbox: 2,
  BlockReference: 3,
  Circle: 4,
  Ellipse: 5,
  EllipseArc: 6,
  Line: 7,
  Point: 8,
  Polygon: 9,
  Polyline: 10,
  Spline: 11,
  Ray: 12,
  XLine: 13,
} as const
export type GeoType = (typeof GeoType)[keyof typeof GeoType]

export interface IntersectOptions {
  /** Both curves count as their unbounded carriers: a segment as its line, an arc as its circle. */
  extended?: boolean
  tol?: number
  /** Width of the visible area, for results without an end. */
  length?: number
}

export interface OnCurveOptions {
  tol?: number
  /** The point may lie on the curve's extension. */
  extend?: boolean
}

export const isExtended = (options?: IntersectOptions | null): boolean => !!options?.extended

export interface Perpendicular {
  point: Point
  /** Where the extension from the curve to the point begins; absent when the point lies on the curve. */
  start?: Point
}

export interface FilletEntry {
  /** 1: the curve asked, 2: the other curve, -1: a new curve in place of neither. */
  index: number
  geo: GeoEntity
}

/** What a fillet or chamfer does; the joining curve is the first entry of `createGeos`. */
export interface FilletResult {
  createGeos: FilletEntry[]
  updateGeos: FilletEntry[]
  destroyGeos: FilletEntry[]
  isColinear?: boolean
  /** Both picks are on segments of one polyline that can't follow each other. */
  isContinuePolyline?: boolean
  /** The radius fits no circle that touches both curves at the picks. */
  isFilletRadiusInCorrect?: boolean
  /** The fillet would leave nothing of a curve. */
  isFilletRadiusTooBig?: boolean
}

export type FilletArguments = [
  curve: GeoCurve,
  firstPos: Point,
  secondPos: Point,
  radius: number,
  options?: any,
  viewBbox?: Bbox,
]

export interface HatchHits {
  points: Point[]
  /** For each point the curve's other end when the boundary goes on along the curve from there. */
  nextPoints: (Point | null)[]
}

/** An entity that remains after a trim. */
export interface EntityDescription {
  type: string
  attrs: Record<string, any>
}

export class Geo {
  static getAngle(radians: number): number {
    return toDegree(radians)
  }

  static getRadian(degrees: number): number {
    return toRadian(degrees)
  }

  static getAbsAngle(degrees: number): number {
    return normalizeDegrees(degrees)
  }

  static getAbsRadian(radians: number): number {
    return normalizeRadian(radians)
  }
}

type Crossings = Point[] | null | undefined

/** Every geometry answers for every other kind; what a class doesn't handle meets nothing. */
export class GeoEntity extends Geo {
  get geoType(): GeoType {
    return GeoType.Default
  }

  /** The points shared with another geometry. */
  intersectWith(other: GeoEntity, options?: IntersectOptions): Point[] {
    return this.dispatch(other, options) ?? []
  }

  private dispatch(other: any, options?: IntersectOptions): Crossings {
    switch ((other as GeoEntity).geoType) {
      case GeoType.Arc:
        return this.arcIntersection(other, options)
      case GeoType.Circle:
        return this.circleIntersection(other, options)
      case GeoType.Ellipse:
        return this.ellipseIntersection(other, options)
      case GeoType.EllipseArc:
        return this.ellipseArcIntersection(other, options)
      case GeoType.Line:
        return this.lineIntersection(other, options)
      case GeoType.Bbox:
        return this.rectIntersection(other, options)
      case GeoType.Spline:
        return this.splineIntersection(other, options)
      case GeoType.Point:
        return this.pointIntersection(other, options)
      case GeoType.Polyline:
        return this.polylineIntersection(other, options)
      case GeoType.Ray:
        return this.rayIntersection(other, options)
      case GeoType.XLine:
        return this.xlineIntersection(other, options)
      default:
        return []
    }
  }

  arcIntersection(_arc: any, _options?: IntersectOptions): Point[] {
    return []
  }
  circleIntersection(_circle: any, _options?: IntersectOptions): Point[] {
    return []
  }
  ellipseIntersection(_ellipse: any, _options?: IntersectOptions): Point[] {
    return []
  }
  ellipseArcIntersection(_ellipseArc: any, _options?: IntersectOptions): Point[] {
    return []
  }
  /** A line answers null where others answer an empty list. */
  lineIntersection(_line: any, _options?: IntersectOptions): Point[] | null {
    return []
  }
  rectIntersection(_box: any, _options?: IntersectOptions): Point[] {
    return []
  }
  splineIntersection(_spline: any, _options?: IntersectOptions): Point[] {
    return []
  }
  /** A line answers null where others answer an empty list. */
  pointIntersection(_point: any, _options?: IntersectOptions): Point[] | null {
    return []
  }
  polylineIntersection(_polyline: any, _options?: IntersectOptions): Point[] {
    return []
  }
  rayIntersection(_ray: any, _options?: IntersectOptions): Point[] {
    return []
  }
  xlineIntersection(_xline: any, _options?: IntersectOptions): Point[] {
    return []
  }
}

export abstract class GeoCurve extends GeoEntity {
  /** Private to the object, so that comparing or copying a curve by its fields doesn't see it. */
  #box?: Bbox

  abstract getBbox(): Bbox
  abstract isPtOn(point: Point | null | undefined, options?: OnCurveOptions): boolean
  abstract getNearest(point: Point): SnapResult

  getEndPoints(): Point[] {
    return []
  }

  bbox(): Bbox {
    return (this.#box ??= this.getBbox())
  }

  clearBbox(): void {
    this.#box = undefined
  }

  /** Whether the curve meets the outline of the rectangle. */
  isIntersectedWith(_rect: Rect): boolean {
    return false
  }

  getSelfIntersection(): Point[] {
    return []
  }

  /** With the straight way back from the end to the start. */
  getClosedLength(this: GeoCurve & { getLength(): number }): number {
    const ends = this.getEndPoints()
    return this.getLength() + (ends.length ? distance(ends[ends.length - 1], ends[0]) : 0)
  }

  getCurveChamferResult(..._fillet: FilletArguments): FilletResult {
    return { createGeos: [], updateGeos: [], destroyGeos: [] }
  }

  getHatchXLineIntersect(_line: any): HatchHits {
    return { points: [], nextPoints: [] }
  }
}
