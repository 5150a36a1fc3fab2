import type { ParamField } from '#common/paramFields.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import {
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
import { ArrangeCmd, ArrangeJig, type Arrangement } from './arrangeJig.ts'
import { type SymbolParams, symbolField, wireFields, type WireParams } from './deviceFields.ts'

interface Params extends SymbolParams, WireParams {
  /** Degrees, against the rows. */
  rotate: number
  /** By their distances; else by their numbers. */
  byDistance: boolean
  rowNum: number
  colNum: number
  rowDis: number
  colDis: number
  rowAngle: number
  distanceToEdges: number
  connectWireWays: GridWay
  needJumperWire: boolean
}

const number = (field: keyof Params & string, initial: number, more: Partial<ParamField<Params>> = {}) => ({
  ...{ field, message: `archElectrical.rectArrange.${field}`, kind: 'number', default: initial, min: 0 },
  ...more,
})
const byNumber = { when: ({ byDistance }: Params) => !byDistance, step: 1 }
const byDistance = { when: (params: Params) => params.byDistance, unit: 'mm' }

class RectArrangeJig extends ArrangeJig<Params> {
  readonly fields: readonly ParamField<Params>[] = [
    symbolField,
    { field: 'rotate', message: 'word.rotation', kind: 'number', default: 0, unit: '°' },
    { field: 'byDistance', message: 'archElectrical.rectArrange.byDistance', kind: 'switch', default: false },
    number('rowNum', 2, { ...byNumber, message: 'word.rows' }),
    number('colNum', 3, { ...byNumber, message: 'word.columns' }),
    number('rowDis', 3000, byDistance),
    number('colDis', 3000, byDistance),
    number('rowAngle', 0, { unit: '°', min: undefined }),
    number('distanceToEdges', 0.5, { step: 0.1 }),
    {
      ...{ field: 'connectWireWays', message: 'archElectrical.rectArrange.connectWireWays', kind: 'select' },
      default: 'row',
      options: ['row', 'column'].map((value) => ({ value, message: `archElectrical.rectArrange.${value}` })),
    },
    { field: 'needJumperWire', message: 'archElectrical.rectArrange.needJumperWire', kind: 'switch', default: true },
    ...wireFields<Params>(() => true),
  ]

  private get angle(): number {
    return this.params.rowAngle + this.view.coordinate.currentRotate
  }
  private corners([from, to]: readonly Point[]) {
    return turnedRectangle(from, to, toRadian(this.angle))
  }
  private grid(points: readonly Point[]): Grid {
    const corners = this.corners(points)
    const [corner, beside, , across] = corners
    const { params } = this
    const { distanceToEdges: margin } = params
    const [width, depth] = [distance(corner, beside), distance(corner, across)]
    return params.byDistance
      ? gridIn(corners, spreadByDistance(width, params.colDis, margin), spreadByDistance(depth, params.rowDis, margin))
      : gridIn(corners, spreadByCount(width, params.colNum, margin), spreadByCount(depth, params.rowNum, margin))
  }
  /** Several lines, which a last one may join. */
  private get asksForJumper(): boolean {
    const { points, params } = this
    if (!params.needJumperWire || points.length < 2) return false
    const { rows, columns } = this.grid(points)
    return (params.connectWireWays === 'row' ? rows : columns) > 1
  }
  protected get enough(): number {
    return this.asksForJumper ? 3 : 2
  }
  protected promptFor(count: number): string {
    if (count < 2) return count ? 'noun.device.endPos' : 'noun.device.startPos'
    return this.params.connectWireWays === 'row' ? 'noun.device.colJumperWire' : 'noun.device.rowJumperWire'
  }

  protected arrange(points: readonly Point[]): Arrangement {
    const { rotate, connectWireWays: way } = this.params
    const grid = this.grid(points)
    const jumper = points.length > 2 ? [jumperNear(grid, way, points[2])] : []
    return {
      devices: grid.points.map((point) => this.device(point, rotate + this.angle)),
      lines: [...linesOf(grid, way), ...jumper],
    }
  }
  protected override outline(points: readonly Point[]): Placed[] {
    const line = (from: Point, to: Point) => ({
      ...{ typeName: ObjectNameEnum.Line, x1: from.x, y1: from.y, x2: to.x, y2: to.y },
    })
    const corners = this.corners(points)
    const sides = corners.map((corner, i) => line(corner, corners[(i + 1) % 4]))
    if (points.length < 3) return sides
    const grid = this.grid(points)
    const jumper = jumperNear(grid, this.params.connectWireWays, points[2])
    return [...sides, line(grid.points[jumper[0]], grid.points[jumper[jumper.length - 1]])]
  }
}

export default class RectArrangeCmd extends ArrangeCmd {
  protected readonly label = 'RectArrangeCmd'

  override initJig(attrs: this['attrs']) {
    return new RectArrangeJig(attrs)
  }
}
