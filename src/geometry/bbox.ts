/*
 * Gives the functions of `bboxMath.ts` a class face and adds instances that may be turned. The
 * four bounds describe the rectangle before its turn, and width and height read them alone. The
 * corner methods apply `angle`, and `getBbox` takes its bounds from the turned corners. Nothing is
 * cached, so a changed bound or angle shows in the next call.
 */
import type { Bbox, MatrixRecord, Point, Rect } from './types.ts'
import * as math from './bboxMath.ts'

/**
 * An axis-aligned box. An instance may carry an `angle` (radians) and then stands for the rectangle turned about its
 * top left corner; the static operations work on plain box records.
 */
export class GeoBbox implements Bbox {
  static readonly defaultBbox = math.defaultBbox
  static readonly isDefaultBbox = math.isDefaultBbox
  static readonly bboxToRect = math.bboxToRect
  static readonly rectToBbox = math.rectToBbox
  static readonly countPointsBbox = math.countPointsBbox
  static readonly getBboxFromPoints = math.getBboxFromPoints
  static readonly createByCenterAndDistance = math.createByCenterAndDistance
  static readonly genRect = math.genRect
  static readonly genRectByHeightAndWidth = math.genRectByHeightAndWidth
  static readonly bboxToPoints = math.bboxToPoints
  static readonly bboxToManyPoints = math.bboxToManyPoints
  static readonly getLeftBottomPoint = math.getLeftBottomPoint
  static readonly centerPos = math.centerPos
  static readonly getArea = math.bboxArea
  static readonly countBboxMaxLength = math.countBboxMaxLength
  static readonly equal = math.bboxEqual
  static readonly isPointInBbox = math.isPointInBbox
  static readonly bboxContain = math.bboxContain
  static readonly isIntersected = math.isIntersected
  static readonly getIntersection = math.getIntersection
  static readonly bboIntersect = math.bboIntersect
  static readonly countLineBboxIntersect = math.countLineBboxIntersect
  static readonly mergeBboxArray = math.mergeBboxArray
  static readonly mergeRectArray = math.mergeRectArray
  static readonly expand = math.expandBbox
  static readonly modifyBBox = math.modifyBBox
  static readonly adjustBoundingBox = math.adjustBoundingBox
  static readonly transformBbox = math.transformBbox
  static readonly translateBbox = math.translateBbox

  /**
   * Copies the four bounds only, so the result is unturned even when `box` is an instance with an
   * `angle`.
   */
  static bboxToGeoBbox(box: Bbox): GeoBbox {
    return new GeoBbox(box.minX, box.minY, box.maxX, box.maxY)
  }

  static rectToGeoBbox(rect: Rect): GeoBbox {
    return GeoBbox.bboxToGeoBbox(math.rectToBbox(rect))
  }

  /**
   * Without `clone` the new bounds are written into `box` itself, so every holder of that object
   * sees the move.
   */
  static transformBy<T extends Bbox>(box: T, matrix: MatrixRecord, clone = false): T {
    const moved = math.transformBbox(box, matrix)
    return clone ? (moved as T) : Object.assign(box, moved)
  }

  /**
   * Bounds are taken as given, without sorting: minX 5 with maxX 2 gives a width of -3.
   */
  constructor(
    public minX: number,
    public minY: number,
    public maxX: number,
    public maxY: number,
    public angle?: number,
  ) {}

  get width(): number {
    return this.maxX - this.minX
  }

  get height(): number {
    return this.maxY - this.minY
  }

  center(): Point {
    return math.centerPos(this)
  }

  getArea(): number {
    return math.bboxArea(this)
  }

  /** The length of the outline. */
  getLength(): number {
    return 2 * (this.width + this.height)
  }

  /** The corners counter-clockwise from the top left one, which ends the list too, turned about it or the centre. */
  getPoints(aboutCenter = false): Point[] {
    const corners = this.getCorners(aboutCenter)
    // A copy closes the list, so that moving one end in place doesn't move the other.
    return [...corners, { ...corners[0] }]
  }

  getEndPoints(): Point[] {
    return this.getCorners(false)
  }

  /**
   * The upright box around the turned rectangle. For bounds 0, 0, 4, 2 and a quarter turn the
   * pivot is (0, 2), (4, 2) goes to (0, 6) and (0, 0) to (2, 2), which gives 0, 2, 2, 6.
   */
  getBbox(): Bbox {
    return math.getBboxFromPoints(this.getCorners(false))
  }

  contain(box: Bbox): boolean {
    return math.bboxContain(this, box)
  }

  private getCorners(aboutCenter: boolean): Point[] {
    const corners = math.bboxToPoints(this)
    if (!this.angle) return corners
    const pivot = aboutCenter ? this.center() : corners[0]
    const cos = Math.cos(this.angle)
    const sin = Math.sin(this.angle)
    // `map` builds new points, so the pivot, which may be the first corner itself, stays put while
    // the others are turned.
    return corners.map(({ x, y }) => ({
      x: pivot.x + (x - pivot.x) * cos - (y - pivot.y) * sin,
      y: pivot.y + (x - pivot.x) * sin + (y - pivot.y) * cos,
    }))
  }
}
