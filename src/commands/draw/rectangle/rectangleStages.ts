import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, dcmp } from '#common/tolerance.ts'
import { toRadian } from '#geometry/angle.ts'
import { rectangleItems, rectangleOf } from '#geometry/polyline/items.ts'
import type { Point, PolylineItem, Rect } from '#geometry/types.ts'
import { rotateAbout } from '#geometry/vec.ts'
import type { PreviewRecord } from '../../framework/previewSet.ts'
import type { Keyword } from '../../framework/vocabulary.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { angle, distance, point, steps } from '../steps.ts'

export interface TurnedRectangle {
  type: string
  dataArray: PolylineItem[]
}

/** Only one that lies along the world's axes is stored as a rectangle. */
export type RectangleRecord = Rect | TurnedRectangle

/** In place, by radians. */
export function rotateLastData(record: TurnedRectangle, pivot: Point, turn?: number): void {
  if (!turn) return
  record.type = ObjectNameEnum.Polyline
  for (const item of record.dataArray) {
    item.startPoint = rotateAbout(pivot, item.startPoint, turn)
    item.endPoint = rotateAbout(pivot, item.endPoint, turn)
  }
}

abstract class RectangleChildStage<A extends unknown[]> extends ShapeChildStage<RectangleRecord, [Point, ...A]> {
  /** From corner to corner with its sides at an angle, in degrees, to the user's axes. */
  protected between(a: Point, b: Point, degrees = 0): RectangleRecord | undefined {
    const turn = this.view.coordinate.currentAngle + toRadian(degrees)
    const opposite = rotateAbout(a, b, -turn)
    const isFlat = Math.min(Math.abs(opposite.x - a.x), Math.abs(opposite.y - a.y)) <= DEFAULT_TOL
    if (isFlat) return undefined
    if (dcmp(turn) === 0) return rectangleOf(a, b)
    const outline = { type: ObjectNameEnum.Rect, dataArray: rectangleItems(a, opposite) }
    rotateLastData(outline, a, turn)
    return outline
  }
}

export class RectangleChildStageCorners extends RectangleChildStage<[Point]> {
  readonly steps = steps(point('cmd.rectangle.firstCorner'), point('cmd.rectangle.otherCorner'))

  protected override keywordsAt(stage: number): Keyword[] {
    if (stage === 0) return []
    return [this.way('size', 'cmd.rectangle.size', 'D'), this.way('turned', 'cmd.rectangle.rotation', 'R')]
  }
  build(a: Point, b: Point) {
    return this.between(a, b)
  }
}

export class RectangleChildStageTurned extends RectangleChildStage<[number, Point]> {
  readonly steps = steps(
    point('cmd.rectangle.firstCorner'),
    angle('cmd.rectangle.rotationOf'),
    point('cmd.rectangle.otherCorner'),
  )
  build(a: Point, degrees: number, b: Point) {
    return this.between(a, b, degrees)
  }
}

/** Length and width are given; the pointer says to which side of the corner it lies. */
export class RectangleChildStageSize extends RectangleChildStage<[number, number, Point]> {
  readonly steps = steps(
    point('cmd.rectangle.firstCorner'),
    distance('cmd.rectangle.length'),
    distance('cmd.rectangle.width'),
    point('cmd.rectangle.side'),
  )
  protected override allows(_corner: Point, ...sizes: number[]): boolean {
    return sizes.every((size) => Math.abs(size) > DEFAULT_TOL)
  }
  protected override sketch(corner: Point, length?: number, width?: number): PreviewRecord | undefined {
    const shape = length && width && this.build(corner, length, width, { x: corner.x + 1, y: corner.y + 1 })
    return shape ? this.ownerJig.previewOf(shape) : undefined
  }
  build(corner: Point, length: number, width: number, towards: Point) {
    const turn = this.view.coordinate.currentAngle
    const { x, y } = rotateAbout(corner, towards, -turn)
    const opposite = {
      x: corner.x + Math.abs(length) * (x < corner.x ? -1 : 1),
      y: corner.y + Math.abs(width) * (y < corner.y ? -1 : 1),
    }
    return this.between(corner, rotateAbout(corner, opposite, turn))
  }
}
