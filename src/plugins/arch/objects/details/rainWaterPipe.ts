import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { LineRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { along, dot, midPoint, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'

export interface RainWaterPipeProps {
  /** Where the pipe leaves its head, seen from the top of the head. */
  pipeHeaderPoint: Point
  diameter: number
  /** The sides of the pipe: left and right one of each stretch, downwards. */
  dataArr: LineRecord[]
}

const lineOf = ({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): LineRecord => ({ x1, y1, x2, y2 })
const startOf = ({ x1: x, y1: y }: LineRecord): Point => ({ x, y })
const endOf = ({ x2: x, y2: y }: LineRecord): Point => ({ x, y })

export const GeoRainWaterPipe = {
  /** The sides of a pipe whose axis runs through the points, with its corners mitred. */
  sideLines(points: readonly Point[], diameter: number): LineRecord[] {
    const items: PolylineItem[] = points
      .slice(1)
      .map((endPoint, i) => ({ type: 'line', startPoint: points[i], endPoint, startWidth: 0, endWidth: 0 }))
    const axis = new GeoPolyline(items)
    const sides = [diameter / 2, -diameter / 2].map((offset) => axis.getOffsetCurves(offset).dataArray)
    return items.flatMap((_, i) =>
      sides.flatMap((side) => (side[i] ? lineOf(side[i].startPoint, side[i].endPoint) : [])),
    )
  },

  /** Whether the last stretch runs across an earlier one. */
  crossesItself(dataArr: readonly LineRecord[]): boolean {
    const lines = dataArr.map((line) => new GeoLine(startOf(line), endOf(line)))
    const last = lines.slice(-2)
    // The stretch before it touches it at their corner.
    return lines.slice(0, -4).some((line) => last.some((side) => line.intersectWith(side).length > 0))
  },

  /** A head that narrows down to the pipe. */
  head({ pipeHeaderPoint: { x, y }, diameter }: RainWaterPipeProps): LineRecord[] {
    const [wide, narrow, shoulder] = [diameter * 1.5, diameter / 2, y * 0.4]
    const corners: Point[] = [
      { x: x - narrow, y },
      { x: x - wide, y: shoulder },
      { x: x - wide, y: 0 },
      { x: x + wide, y: 0 },
      { x: x + wide, y: shoulder },
      { x: x + narrow, y },
    ]
    return corners.map((corner, i) => lineOf(corner, corners[(i + 1) % corners.length]))
  },
} as const

/** A rain-water pipe on a facade, with the head that collects the water. */
export class DbFacadeRainWaterPipe extends DbCustomBlockEntity<RainWaterPipeProps> {
  static override readonly typeName: string = ArchObjectNameEnum.FacadeRainWaterPipe
  static override readonly defaultProps = { pipeHeaderPoint: { x: 0, y: -330 }, diameter: 100, dataArr: [] }

  override buildTemplateEntitiesAttributes(props: RainWaterPipeProps): TemplateRecord[] {
    const [left, right] = props.dataArr.slice(-2)
    const foot = left && right ? [lineOf(endOf(left), endOf(right))] : []
    return [...GeoRainWaterPipe.head(props), ...props.dataArr, ...foot].map((line) => ({
      typeName: ObjectNameEnum.Line,
      ...line,
    }))
  }

  /** The head, and the lower end of the pipe. */
  override getRelativeGripPoints(): GripPoint[] {
    const [left, right] = this.customedProps.dataArr.slice(-2)
    return [{ x: 0, y: 0 }, ...(left && right ? [midPoint(endOf(left), endOf(right))] : [])]
  }
  /** The last stretch grows and shrinks in its own direction. */
  override moveGripPointsAt(index: number, newPos: Point): void {
    if (index === 0) {
      super.moveGripPointsAt(index, newPos)
      return
    }
    const { dataArr } = this.customedProps
    const lower = this.getRelativeGripPoints()[index]
    if (!lower) return
    const sides = dataArr.slice(-2)
    const direction = unit(sub(endOf(sides[0]), startOf(sides[0])))
    const by = dot(sub(this.toOwnFrame(newPos), lower), direction)
    const longer = sides.map((side) => lineOf(startOf(side), along(endOf(side), direction, by)))
    if (longer.some((side) => dot(sub(endOf(side), startOf(side)), direction) <= 0)) return
    this.updateCustomedProps((props) => void (props.dataArr = [...dataArr.slice(0, -2), ...longer]))
  }
}
