/*
 * Works out rows and columns of devices in a rectangle that may be turned, and the wires between
 * them. Two clicked points and an angle give the corners, from which the grid is computed once on
 * construction; devices, wires and outline are all derived from that grid. Wires run along the
 * rows or along the columns, and a third point chooses where a further wire joins them. The panel
 * fields and the prompts for the points are supplied here too, so that a jig only has to provide
 * the points, the parameters and a way to make a device.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import {
  type Corners,
  type Grid,
  type GridWay,
  gridIn,
  jumperNear,
  linesOf,
  spreadByCount,
  spreadByDistance,
  turnedRectangle,
} from '#plugins/shared/placing/arranging.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import type { DeviceValues } from '../../objects/devices/deviceRecord.ts'
import type { Arrangement } from './arrangeJig.ts'

/** Rows and columns in a turned rectangle, and the wires between them. */
export interface RectParams {
  /** By their distances; else by their numbers. */
  byDistance: boolean
  /**
   * Rows are spread over the depth of the rectangle and columns over its width; the same holds for
   * the two distances below.
   */
  rowNum: number
  colNum: number
  rowDis: number
  colDis: number
  /** Degrees. */
  rowAngle: number
  /**
   * One margin for both directions, without a unit; the panel labels it as edge against spacing.
   */
  distanceToEdges: number
  connectWireWays: GridWay
  needJumperWire: boolean
}

/**
 * The caller's condition applies to every field, so a jig can hide the whole group when it does
 * not fill a rectangle.
 */
export function rectFields<P extends RectParams>(isShown: (params: P) => boolean = () => true): ParamField<P>[] {
  const name = (field: string) => `archElectrical.rectArrange.${field}`
  // Both conditions have to include the caller's, because a field's own condition replaces the
  // common one below.
  const byNumber = (params: P) => isShown(params) && !params.byDistance
  const byDistance = (params: P) => isShown(params) && params.byDistance
  const count = { kind: 'number', min: 0, step: 1, when: byNumber }
  const way = { kind: 'number', min: 0, unit: 'mm', default: 3000, when: byDistance }
  const fields: ParamField<RectParams>[] = [
    { field: 'byDistance', message: name('byDistance'), kind: 'switch', default: false },
    { field: 'rowNum', message: 'word.rows', default: 2, ...count } as ParamField<RectParams>,
    { field: 'colNum', message: 'word.columns', default: 3, ...count } as ParamField<RectParams>,
    { field: 'rowDis', message: name('rowDis'), ...way } as ParamField<RectParams>,
    { field: 'colDis', message: name('colDis'), ...way } as ParamField<RectParams>,
    { field: 'rowAngle', message: name('rowAngle'), kind: 'number', default: 0, unit: '°' },
    { field: 'distanceToEdges', message: name('distanceToEdges'), kind: 'number', default: 0.5, min: 0, step: 0.1 },
    {
      ...{ field: 'connectWireWays', message: name('connectWireWays'), kind: 'select', default: 'row' },
      options: ['row', 'column'].map((value) => ({ value, message: name(value) })),
    },
    { field: 'needJumperWire', message: name('needJumperWire'), kind: 'switch', default: true },
  ]
  // The order of the spread matters: the common condition comes first, so the counts and distances
  // keep their narrower ones.
  return fields.map((field) => ({ when: isShown, ...field }) as ParamField<P>)
}

/** The rectangle between two clicked corners, with its rows. `angle` is that of the rows in the drawing. */
export class Rectangle {
  private readonly corners: Corners
  readonly grid: Grid

  /**
   * The angle comes separately from the parameters, whose rowAngle is not read in this class.
   */
  constructor(
    private readonly points: readonly Point[],
    private readonly params: RectParams,
    private readonly angle: number,
  ) {
    // Only the first two points shape the rectangle; a third one leaves the grid as it is.
    const [from, to] = points
    this.corners = turnedRectangle(from, to, toRadian(angle))
    // Width runs from the first corner to the second and depth from the first to the fourth, so
    // the third is not needed.
    const [corner, beside, , across] = this.corners
    const { byDistance, distanceToEdges: margin, colDis, rowDis, colNum, rowNum } = params
    const [width, depth] = [distance(corner, beside), distance(corner, across)]
    this.grid = byDistance
      ? gridIn(this.corners, spreadByDistance(width, colDis, margin), spreadByDistance(depth, rowDis, margin))
      : gridIn(this.corners, spreadByCount(width, colNum, margin), spreadByCount(depth, rowNum, margin))
  }

  /** There are several lines, and the user wants them joined. */
  get asksForJumper(): boolean {
    // With 2 rows and 3 columns, wires along the rows make two lines and wires along the columns
    // three, so both can be joined. A single row wired along itself leaves nothing to join.
    const { needJumperWire, connectWireWays } = this.params
    return needJumperWire && (connectWireWays === 'row' ? this.grid.rows : this.grid.columns) > 1
  }
  /** The third point says where. */
  private get jumper(): number[] {
    // Before the third point is there, the list is empty and no joining wire is shown or made.
    const place = this.points[2]
    return place ? jumperNear(this.grid, this.params.connectWireWays, place) : []
  }

  arrange(device: (position: Point, rotate: number) => DeviceValues): Arrangement {
    const { grid, jumper, params } = this
    // Lines refer to devices by index, so the devices must stay in the order of the grid's points.
    // They are turned by the same angle as the rows. The joining wire is the last line, and is an
    // empty list without a third point.
    return {
      devices: grid.points.map((point) => device(point, this.angle)),
      lines: [...linesOf(grid, params.connectWireWays), jumper],
    }
  }
  /**
   * The joining wire is shown as one straight line from its first device to its last.
   */
  outline(): Placed[] {
    return [...outlineOf(this.corners), ...lineAlong(this.jumper.map((i) => this.grid.points[i]))]
  }
}

const line = (from: Point, to: Point): Placed => ({
  ...{ typeName: ObjectNameEnum.Line, x1: from.x, y1: from.y, x2: to.x, y2: to.y },
})
/**
 * Fewer than two points give no line, which also covers the empty joining wire.
 */
const lineAlong = (points: readonly Point[]): Placed[] =>
  points.length > 1 ? [line(points[0], points[points.length - 1])] : []
/**
 * The remainder closes the shape: after the last of four corners, index 4 becomes 0.
 */
export const outlineOf = (corners: Corners): Placed[] =>
  corners.map((corner, i) => line(corner, corners[(i + 1) % corners.length]))

/**
 * The count is that of the points already taken. The third prompt asks for the direction across
 * the wires: those along rows are joined along a column, and the other way round.
 */
export function rectPrompt(count: number, { connectWireWays }: RectParams): string {
  if (count < 2) return count ? 'noun.device.endPos' : 'noun.device.startPos'
  return connectWireWays === 'row' ? 'noun.device.colJumperWire' : 'noun.device.rowJumperWire'
}
