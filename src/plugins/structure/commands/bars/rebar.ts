import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, distinct, midPoint, polar, samePoint, side } from '#geometry/base/vec.ts'
import { isOnSegment } from '#geometry/line/lineMath.ts'
import { arcItem, itemsThrough, reverseItems, transformItems } from '#geometry/polyline/items.ts'
import { offsetTowards } from '#geometry/polyline/offset.ts'
import { itemCenter, itemLength, itemPointAt } from '#geometry/polyline/segments.ts'
import { signedArea } from '#geometry/polygon/polygonMath.ts'
import { DimensionSideEnum, type LayerFunc, LayerFuncEnum } from '../../names.ts'
import { type DetailParams, defineWallPillarSetting, type WallPillarSetting } from '../../settings/defaults.ts'
import {
  type DbWallColLayerSetting,
  DbWallPillarSetting,
  getWallColLayerSetting,
  getWallPillarSetting,
} from '../../settings/settings.ts'
import { queueStructureDimensionStyle } from '../../settings/styles.ts'
import { type Drawn, queueDrawn } from '../../shared/drawn.ts'
import { outlineDimensions } from './outlineDimensions.ts'
import {
  breakLineByPoints,
  canBuildTie,
  convexParts,
  corners,
  getLengthData,
  getPointAboutPolyline,
  placesBySpace,
} from './ties.ts'

export type PolylineShape = Drawn & { closed?: boolean; dataArray: PolylineItem[] }
export interface Outline {
  dataArray: readonly PolylineItem[]
}

/** What a column gets: ties and dots of bars, and its dimensions. */
export interface ColumnDetail {
  structures: PolylineShape[]
  dimensions: Drawn[]
}
const NOTHING: ColumnDetail = { structures: [], dimensions: [] }

const ORIGIN = { x: 0, y: 0 }

const { DETAIL_HOOP_BARS, DETAIL_LONGTITUDINAL_BARS } = LayerFuncEnum

/** On the layer of stirrups, unless another is named. */
export const polylineShape = (
  dataArray: PolylineItem[],
  closed = true,
  layer: LayerFunc = DETAIL_HOOP_BARS,
): PolylineShape => ({ typeName: ObjectNameEnum.PolylinePlus, closed, dataArray, layer })
export const asWideAs = (items: readonly PolylineItem[], width: number): PolylineItem[] =>
  items.map((item) => ({ ...item, startWidth: width, endWidth: width }))

/** A ring of straight sides, of any number. */
export const buildPlLineByFourPoints = (points: readonly Point[]): PolylineShape =>
  polylineShape(
    itemsThrough(
      points.map(({ x, y }) => ({ x, y })),
      true,
    ),
    false,
  )

/** The dot of a bar: a circle whose line is so wide that it fills a disc of twice the radius. */
export function makeMuscleCamp(
  { x, y }: Point = ORIGIN,
  drawing?: DbDrawing,
  HTSZ: Pick<DetailParams, 'LR_LineWeight'> | undefined = drawing && getWallPillarSetting(drawing).HTSZ,
): PolylineShape {
  const width = HTSZ?.LR_LineWeight ?? defineWallPillarSetting.HTSZ.LR_LineWeight
  const radius = width / 2
  const [left, right] = [
    { x: x - radius, y },
    { x: x + radius, y },
  ]
  const half = (from: Point, to: Point) => arcItem({ ...from }, { ...to }, width, width, false, false, radius)
  return polylineShape([half(left, right), half(right, left)], true, DETAIL_LONGTITUDINAL_BARS)
}

/** The middle of a bar's dot; nothing for any other polyline. */
export function barCenter({ dataArray }: Outline): Point | undefined {
  const [first, second] = dataArray
  const isDot =
    dataArray.length === 2 &&
    first.type === 'arc' &&
    second.type === 'arc' &&
    samePoint(second.endPoint, first.startPoint) &&
    first.startWidth >= first.radius
  return isDot ? midPoint(first.startPoint, first.endPoint) : undefined
}

/** Bars that divide a segment into gaps no longer than the spacing. */
export function buildLongitudinalBarBySpaceOnLine(
  line: readonly [Point, Point],
  space: number,
  HTSZ: Pick<DetailParams, 'LR_LineWeight'>,
): { bars: PolylineShape[]; points: Point[] } {
  const points = placesBySpace(line, space)
  return { bars: points.map((point) => makeMuscleCamp(point, undefined, HTSZ)), points }
}

/** The same outline, counter-clockwise and without lines of no length. */
function turned({ dataArray }: Outline): PolylineItem[] {
  const items = dataArray.filter((item) => !samePoint(item.startPoint, item.endPoint))
  // Two arcs have nothing but a chord between their ends.
  const ring = items.flatMap((item) => [item.startPoint, itemPointAt(item, 0.5)])
  return signedArea(ring) < 0 ? reverseItems(items) : items
}

const startsOf = ({ dataArray }: Outline): Point[] => dataArray.map((item) => item.startPoint)

/** What is left of an outline at a distance from it. */
const inwards = (outline: Outline, d: number): Outline[] =>
  outline.dataArray.length
    ? offsetTowards(outline.dataArray, d, getPointAboutPolyline(outline)).map((dataArray) => ({ dataArray }))
    : []

const tieAlong = ({ dataArray, ...rest }: PolylineShape, { stirrupLineWeight }: DetailParams): PolylineShape => ({
  ...rest,
  closed: true,
  dataArray: asWideAs(dataArray, stirrupLineWeight),
})

type HTSZ = WallPillarSetting['HTSZ']
type XJCS = Pick<WallPillarSetting['XJCS'], 'wallLengthSpace' | 'wallThicknessSpace'>
/** The values of a dialog that knows a single spacing. */
export interface PlainSetting {
  HTSZ: Partial<HTSZ> & DetailParams
  XJCS: { tendonMaxDis: number }
}
/** What such a dialog doesn't ask for. */
const plainDetail = {
  wallPillarElevation: '0.000~3.000',
  dimensionMergeTol: 1,
  dimensionSide: DimensionSideEnum.RIGHT_BOTTOM,
  sideC: 800,
  sideD: 200,
  tableHeight: 0,
  tableWidth: 0,
  isTableNumberAtBeginning: false,
  fontHeight: 0,
} as const

/** Whether the curve is a circle, however it is divided. */
function roundCenter(items: readonly PolylineItem[]): Point | undefined {
  const centers = items.map((item) => item.type === 'arc' && itemCenter(item))
  const [center] = centers
  return center && centers.every((one) => one && samePoint(one, center, 1e-3)) ? center : undefined
}

/** Whether it has round sides and turns to one side all the way. */
function isRounded(items: readonly PolylineItem[]): boolean {
  if (!items.some(({ type }) => type === 'arc')) return false
  const ring = corners(items.flatMap((item) => [item.startPoint, itemPointAt(item, 0.5)]))
  return ring.every((point, i) => side(ring.at(i - 1) as Point, point, ring[(i + 1) % ring.length]) > 0)
}

/** Builds what stands in the detail of a column: its ties, bars and dimensions. */
export class buildStructureClass {
  readonly drawing: DbDrawing
  readonly wallColLayerSetting: DbWallColLayerSetting
  readonly HTSZ: HTSZ
  readonly XJCS: XJCS

  constructor(
    { drawing }: { drawing: DbDrawing },
    wallColLayerSetting?: DbWallColLayerSetting,
    wallPillarSetting: DbWallPillarSetting | PlainSetting = getWallPillarSetting(drawing),
  ) {
    this.drawing = drawing
    this.wallColLayerSetting = wallColLayerSetting ?? getWallColLayerSetting(drawing)
    if (wallPillarSetting instanceof DbWallPillarSetting) {
      this.HTSZ = wallPillarSetting.HTSZ
      this.XJCS = wallPillarSetting.XJCS
      return
    }
    const { tendonMaxDis } = wallPillarSetting.XJCS
    this.HTSZ = { ...defineWallPillarSetting.HTSZ, ...wallPillarSetting.HTSZ, ...plainDetail }
    this.XJCS = { wallLengthSpace: tendonMaxDis, wallThicknessSpace: tendonMaxDis }
  }

  /** Nothing for an outline that has no room for a tie. Its dimensions stand along the user's axis, in radians. */
  buildStructure(orgOutline: Outline, axis?: number): ColumnDetail {
    const { HTSZ } = this
    const [first] = orgOutline.dataArray
    if (!first) return NOTHING
    // Far from the origin coordinates lack the digits by which ties and bars find their places.
    const { x, y } = first.startPoint
    const moved = (items: readonly PolylineItem[], by: Point) => transformItems(items, new Matrix().translate(by))
    const outline = { dataArray: turned({ dataArray: moved(orgOutline.dataArray, { x: -x, y: -y }) }) }
    const [outLine, more] = inwards(outline, HTSZ.protectionLayer + HTSZ.stirrupLineWeight / 2)
    if (!outLine || more) return NOTHING
    const structures = roundCenter(outLine.dataArray)
      ? this.buildStructureFromCircleColumn(outLine)
      : isRounded(outLine.dataArray)
        ? this.buildStructureFromRoundedColumn(outLine)
        : this.buildStructureFromRectColumn(outLine, outline, HTSZ)
    if (!structures?.length) return NOTHING
    return {
      structures: structures.map((shape) => ({ ...shape, dataArray: moved(shape.dataArray, { x, y }) })),
      dimensions: this.buildDimension({ dataArray: turned(orgOutline) }, axis),
    }
  }

  /** A tie round each leg, and bars in its corners and along the sides of the column. */
  buildStructureFromRectColumn(outLine: Outline, orgOutline: Outline, HTSZ: DetailParams): PolylineShape[] | undefined {
    const ties = convexParts(startsOf(outLine)).filter((tie) => canBuildTie(tie, orgOutline))
    const [barLine, more] = inwards(outLine, HTSZ.stirrupLineWeight / 2 + HTSZ.LR_LineWeight)
    if (!ties.length || !barLine || more) return undefined
    const ring = corners(startsOf(barLine))
    const legs = convexParts(ring)
    const held = distinct([...ring, ...legs.flat()], 1e-3)
    const sides = legs.flatMap((leg) => {
      const { lines, maxLength, minLength } = getLengthData(leg)
      return lines.map((line) => ({ line, isLong: distance(...line) > (maxLength + minLength) / 2 - 1 }))
    })
    const spaceAlong = ([start, end]: readonly [Point, Point]) => {
      const middle = midPoint(start, end)
      const isLong = sides.some((side) => side.isLong && isOnSegment(...side.line, middle, 1e-3))
      return isLong ? this.XJCS.wallLengthSpace : this.XJCS.wallThicknessSpace
    }
    const between = getLengthData(ring).lines.flatMap((line) => {
      const [start] = line
      const onLine = held
        .filter((point) => isOnSegment(...line, point, 1e-3))
        .sort((a, b) => distance(start, a) - distance(start, b))
      const pieces = breakLineByPoints(
        line,
        onLine.flatMap((point) => [point, point]),
      )
      return pieces.flatMap((piece) => buildLongitudinalBarBySpaceOnLine(piece, spaceAlong(piece), HTSZ).bars)
    })
    return [
      ...ties.map((tie) => tieAlong(buildPlLineByFourPoints(tie), HTSZ)),
      ...held.map((point) => makeMuscleCamp(point, this.drawing, HTSZ)),
      ...between,
    ]
  }

  /** One round tie, and at least six bars. */
  buildStructureFromCircleColumn(outLine: Outline): PolylineShape[] | undefined {
    const { HTSZ, XJCS, drawing } = this
    const center = roundCenter(outLine.dataArray)
    if (!center) return undefined
    const radius = distance(center, outLine.dataArray[0].startPoint) - HTSZ.stirrupLineWeight / 2 - HTSZ.LR_LineWeight
    if (radius <= HTSZ.LR_LineWeight) return undefined
    const gaps = (2 * Math.PI * radius) / XJCS.wallLengthSpace
    const count = Number.isFinite(gaps) ? Math.max(6, Math.ceil(gaps - 1e-6)) : 6
    const bars = Array.from({ length: count }, (_, i) => polar(center, radius, Math.PI / 2 + (i * 2 * Math.PI) / count))
    return [
      tieAlong(polylineShape([...outLine.dataArray]), HTSZ),
      ...bars.map((point) => makeMuscleCamp(point, drawing, HTSZ)),
    ]
  }

  /** One tie along all sides, straight or round, and bars where they meet and between. */
  buildStructureFromRoundedColumn(outLine: Outline): PolylineShape[] | undefined {
    const { HTSZ, XJCS, drawing } = this
    const [barLine, more] = inwards(outLine, HTSZ.stirrupLineWeight / 2 + HTSZ.LR_LineWeight)
    if (!barLine || more) return undefined
    const bars = barLine.dataArray.flatMap((item) => {
      const gaps = Math.max(1, Math.ceil(itemLength(item) / XJCS.wallLengthSpace - 1e-6))
      return Array.from({ length: gaps }, (_, i) => itemPointAt(item, i / gaps))
    })
    return [
      tieAlong(polylineShape([...outLine.dataArray]), HTSZ),
      ...distinct(bars, 1e-3).map((point) => makeMuscleCamp(point, drawing, HTSZ)),
    ]
  }

  buildDimension(orgOutline: Outline, axis?: number): Drawn[] {
    return outlineDimensions(orgOutline.dataArray, this.HTSZ, this.drawing, axis)
  }

  /** Puts what was built into the step, each on its layer. */
  static updateStructureLayerId(
    { structures, dimensions }: ColumnDetail,
    _drawing: DbDrawing,
    transaction: BatchRequestTransaction,
  ): void {
    const styleId = dimensions.length ? queueStructureDimensionStyle(transaction).selId : undefined
    const records = [...structures, ...dimensions.map((dimension) => ({ ...dimension, styleId }))]
    queueDrawn(
      transaction,
      records.map((record) => ({ ...record, customedProps: { [COLUMN_DETAIL]: true } })),
    )
  }
}

/** Marks what was built for an outline, so that the next build takes its place and leaves the user's own bars alone. */
const COLUMN_DETAIL = 'columnDetail'
export const isDetail = (entity: DbEntity): boolean => entity.attrs.customedProps?.[COLUMN_DETAIL] === true
