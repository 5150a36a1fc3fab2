/*
 * Turns corners, angles and sizes into a level rectangle or a turned outline. The ways that take
 * sizes first work out the opposite corner; after that all ways share one construction from two
 * corners. It turns the input back by the angle of the sides, builds a level rectangle and turns
 * the result forward again. A keyword changes to another way, which carries on after the answers
 * already given, so ways that hand over to each other must begin with the same steps.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, dcmp } from '#common/numbers/tolerance.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import { itemsThrough, rectangleOf } from '#geometry/polyline/items.ts'
import type { Point, PolylineItem, Rect } from '#geometry/base/types.ts'
import { polar, rotateAbout } from '#geometry/base/vec.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { ShapeChildStage } from '../shapeStage.ts'
import { angle, corner, distance, point, steps } from '../steps.ts'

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
    // In the frame where the sides are level: from (200, 200) to (200, 400) at 45 degrees, the
    // opposite corner comes to about (341.4, 341.4), which makes both sides 141.4 long.
    const opposite = rotateAbout(a, b, -turn)
    // Measured along the sides, not the world's axes: (200, 200) to (300, 300) is a square when
    // level but has no width at 45 degrees.
    const isFlat = Math.min(Math.abs(opposite.x - a.x), Math.abs(opposite.y - a.y)) <= DEFAULT_TOL
    if (isFlat) return undefined
    if (dcmp(turn) === 0) return rectangleOf(a, b)
    // Round the same way as a level one, whichever corners were clicked: what is broken or chamfered depends on it.
    const corners = rectCorners(rectangleOf(a, opposite))
    // The type is provisional: turn is not zero here, so the next call changes it to Polyline. The
    // first corner is the pivot and stays where it was clicked.
    const outline = { type: ObjectNameEnum.Rect, dataArray: itemsThrough(corners, true) }
    rotateLastData(outline, a, turn)
    return outline
  }
}

export class RectangleChildStageCorners extends RectangleChildStage<[Point]> {
  readonly steps = steps(point('cmd.rectangle.firstCorner'), corner('cmd.rectangle.otherCorner'))

  protected override keywordsAt(stage: number): Keyword[] {
    // Both other ways also begin with the first corner, so they are offered once it is there and
    // start at their second step.
    if (stage === 0) return []
    return [this.way('size', 'cmd.rectangle.size', 'D'), this.way('turned', 'word.turn', 'R')]
  }
  build(a: Point, b: Point) {
    return this.between(a, b)
  }
}

export class RectangleChildStageTurned extends RectangleChildStage<[number, Point]> {
  readonly steps = steps(
    point('cmd.rectangle.firstCorner'),
    angle('cmd.rectangle.rotationOf'),
    corner('cmd.rectangle.otherCorner'),
  )
  protected override keywordsAt(stage: number): Keyword[] {
    if (stage < 2) return []
    // Without taking the angle off, the new stage would start after two answers and ask for the
    // corner again instead of the angle.
    const again = () => {
      this.ownerJig.answers.pop()
      this.changeStage('turned')
    }
    return [
      this.way('turnedSize', 'cmd.rectangle.size', 'D'),
      { intlId: 'word.turn', abbreviation: 'R', handle: again },
    ]
  }
  build(a: Point, degrees: number, b: Point) {
    return this.between(a, b, degrees)
  }
}

/** Length and width are given; the pointer says to which side of the corner it lies. */
abstract class RectangleChildStageSized<A extends unknown[]> extends RectangleChildStage<A> {
  protected ofSize(corner: Point, length: number, width: number, towards: Point, degrees = 0) {
    const turn = this.view.coordinate.currentAngle + toRadian(degrees)
    // Only the side on which the pointer lies matters, not its distance. From (300, 200) with 200
    // by 100, a pointer at (250, 150) puts the opposite corner at (100, 100).
    const { x, y } = rotateAbout(corner, towards, -turn)
    const opposite = {
      x: corner.x + Math.abs(length) * (x < corner.x ? -1 : 1),
      y: corner.y + Math.abs(width) * (y < corner.y ? -1 : 1),
    }
    return this.between(corner, rotateAbout(corner, opposite, turn), degrees)
  }
  protected sketchOf(corner: Point, length?: number, width?: number, degrees = 0): PreviewRecord | undefined {
    if (!length || !width) return undefined
    // No side has been pointed out yet, so the sketch lies towards positive length and width: 45
    // degrees is halfway between the two sides.
    const away = polar(corner, 1, this.view.coordinate.currentAngle + toRadian(degrees + 45))
    const shape = this.ofSize(corner, length, width, away, degrees)
    return shape && this.ownerJig.previewOf(shape)
  }
}

/**
 * A negative size passes, as ofSize takes it without its sign. An empty list passes too, which
 * lets the first corner through.
 */
const areSizes = (values: number[]) => values.every((size) => Math.abs(size) > DEFAULT_TOL)

export class RectangleChildStageSize extends RectangleChildStageSized<[number, number, Point]> {
  readonly steps = steps(
    point('cmd.rectangle.firstCorner'),
    distance('cmd.rectangle.length'),
    distance('cmd.rectangle.width'),
    corner('cmd.rectangle.side'),
  )
  protected override allows(_corner: Point, ...sizes: number[]): boolean {
    return areSizes(sizes)
  }
  protected override sketch(corner: Point, length?: number, width?: number): PreviewRecord | undefined {
    return this.sketchOf(corner, length, width)
  }
  build(corner: Point, length: number, width: number, towards: Point) {
    return this.ofSize(corner, length, width, towards)
  }
}

export class RectangleChildStageTurnedSize extends RectangleChildStageSized<[number, number, number, Point]> {
  readonly steps = steps(
    point('cmd.rectangle.firstCorner'),
    angle('cmd.rectangle.rotationOf'),
    distance('cmd.rectangle.length'),
    distance('cmd.rectangle.width'),
    corner('cmd.rectangle.side'),
  )
  /**
   * The angle is kept out of the check: 0 degrees is a valid answer, 0 as a size is not.
   */
  protected override allows(_corner: Point, _degrees: number, ...sizes: number[]): boolean {
    return areSizes(sizes)
  }
  protected override sketch(corner: Point, degrees?: number, length?: number, width?: number) {
    return this.sketchOf(corner, length, width, degrees)
  }
  build(corner: Point, degrees: number, length: number, width: number, towards: Point) {
    return this.ofSize(corner, length, width, towards, degrees)
  }
}
