import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import { directionAngle } from '../base/angle.ts'
import { getBboxFromPoints } from '../base/bboxMath.ts'
import { GeoLine } from '../line/line.ts'
import { GeoPoint } from '../base/point.ts'
import { pointInPolygon } from './polygonMath.ts'
import { rectCorners, rectEdges } from './rectMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '../base/types.ts'
import { add, distance, transform } from '../base/vec.ts'

/**
 * A rectangle that may be turned about its top left corner. Records made here describe an axis-parallel rectangle from
 * its top left corner with angle 0 and any other from its leftmost corner.
 */
export class GeoRect implements Rect {
  x: number
  y: number
  width: number
  height: number
  angle: number

  constructor(x: number, y: number, width: number, height: number, angle = 0) {
    this.x = x
    this.y = y
    this.width = width
    this.height = height
    this.angle = angle
  }

  static toPoints = rectCorners

  static toLines(rect: Rect): GeoLine[] {
    return rectEdges(rect).map(({ p1, p2 }) => new GeoLine(p1, p2))
  }

  /** The closed ring from the bottom left corner by the top left one; the matrix carries the rotation, not `angle`. */
  static getAllPoints({ x, y, width, height }: Rect, matrix: MatrixRecord): Point[] {
    const corners = rectCorners({ x, y, width, height }).map((p) => transform(p, matrix))
    const [topLeft, bottomLeft, bottomRight, topRight] = corners
    return [bottomLeft, topLeft, topRight, bottomRight, { ...bottomLeft }]
  }

  /** From opposite corners. */
  static getRectByTwoPoints(p1: Point, p2: Point, angle = 0): Required<Rect> {
    return Math.abs(angle) < DEFAULT_TOL
      ? uprightRect(getBboxFromPoints([p1, p2]))
      : GeoRect.getRectByFourPoints(GeoPoint.getRectPointsByAngle(p1, p2, angle))
  }

  static getRectByFourPoints(points: readonly Point[]): Required<Rect> {
    const box = getBboxFromPoints(points)
    // One corner above another is no proof: a turned rectangle may stand on its tip.
    const isUpright = points.every(
      ({ x, y }) =>
        (numberEqual(x, box.minX) || numberEqual(x, box.maxX)) &&
        (numberEqual(y, box.minY) || numberEqual(y, box.maxY)),
    )
    if (isUpright) return uprightRect(box)
    const [left, bottom, , top] = GeoPoint.getExtremePoints(points)
    return {
      x: left.x,
      y: left.y,
      width: distance(left, top),
      height: distance(left, bottom),
      angle: directionAngle(left, top),
    }
  }

  /** Whether all candidates lie inside the polygon. */
  static containPoints(polygon: readonly Point[], candidates: readonly Point[]): boolean {
    return candidates.every((p) => pointInPolygon(p, polygon))
  }

  static rectContainPolygon(rect: Rect, polygon: readonly Point[]): boolean {
    return GeoRect.containPoints(rectCorners(rect), polygon)
  }

  /** Whether a side of the quadrilateral meets a side of the rectangle. */
  static intersectPoints(rect: Rect, points: readonly Point[]): boolean {
    return [0, 1, 2, 3].some((i) => new GeoLine(points[i], points[(i + 1) % 4]).isIntersectedWith(rect))
  }

  /** In place. */
  static transformBy(rect: Rect, matrix: MatrixRecord): void {
    Object.assign(rect, GeoRect.getRectByFourPoints(rectCorners(rect).map((p) => transform(p, matrix))))
  }

  /** In place. */
  static translate<T extends Rect>(rect: T, offset: Point): T {
    return Object.assign(rect, GeoRect.getRectByFourPoints(rectCorners(rect).map((p) => add(p, offset))))
  }
}

const uprightRect = ({ minX, minY, maxX, maxY }: Bbox): Required<Rect> => ({
  x: minX,
  y: maxY,
  width: maxX - minX,
  height: maxY - minY,
  angle: 0,
})
