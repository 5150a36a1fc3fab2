import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, along, distance, leftNormal, lerp, mul, rotateVector, sub, unit } from '#geometry/base/vec.ts'
import { arcItem, itemsThrough, lineItem, reverseItems } from '#geometry/polyline/items.ts'
import { offsetTowards } from '#geometry/polyline/offset.ts'
import type { DetailParams } from '../../../settings/defaults.ts'
import { getWallPillarSetting } from '../../../settings/settings.ts'
import { asWideAs, barCenter, makeMuscleCamp, type Outline, type PolylineShape, polylineShape } from '../rebar.ts'
import { getPointAboutPolyline } from '../ties.ts'

/** Of ties that hold two bars. */
export const BAR_COLOR = '6'

const RIGHT_ANGLE = Math.PI / 2
/** How far a hook turns about its bar. */
const HOOK = (3 * Math.PI) / 4
/** Of the straight end behind a hook, in radii of its bend. */
const TAIL = 5

interface BarBend {
  /** Of the line in the middle of the bar. */
  radius: number
  width: number
  /** The hooks turn to opposite sides. */
  isCrossed?: boolean
}

/** A tie that hooks about a bar at each end. Nothing where the bars are too close to each other. */
export function tensionBar(
  first: Point,
  second: Point,
  { radius, width, isCrossed }: BarBend,
): PolylineShape | undefined {
  const length = distance(first, second)
  if (length <= 2 * radius) return undefined
  const forward = unit(sub(second, first))
  // From the first bar to where the straight part begins; crossed, that part runs from side to side.
  const off = isCrossed ? rotateVector(forward, Math.acos((2 * radius) / length)) : leftNormal(forward)
  const tail = Math.min(TAIL * radius, length / 3)
  const hook = (center: Point, out: Point, turn: 1 | -1): PolylineItem[] => {
    const far = rotateVector(out, turn * HOOK)
    const start = along(center, far, radius)
    const end = along(center, out, radius)
    // It runs on as the bend does there.
    const tip = add(start, mul(rotateVector(far, turn * RIGHT_ANGLE), tail))
    return [lineItem(tip, { ...start }), arcItem({ ...start }, { ...end }, 0, 0, false, turn > 0, radius)]
  }
  const beginning = hook(first, off, 1)
  const other = isCrossed ? mul(off, -1) : off
  const ending = hook(second, other, isCrossed ? 1 : -1)
  const straight = lineItem(along(first, off, radius), along(second, other, radius))
  return polylineShape(asWideAs([...beginning, straight, ...reverseItems(ending)], width), false)
}

export interface TensionBars {
  muscelCampEnts: PolylineShape[]
  tensionBarsEnts: PolylineShape[]
}

const drawnSizes = (drawing: DbDrawing): DetailParams => getWallPillarSetting(drawing).HTSZ

/** Two bars and the tie that holds them. */
export function makeTensionBars(first: Point, second: Point, drawing: DbDrawing): TensionBars | undefined {
  const { LR_LineWeight, stirrupLineWeight: width } = drawnSizes(drawing)
  const bar = tensionBar(first, second, { radius: LR_LineWeight + width / 2, width })
  const dots = [first, second].map((point) => makeMuscleCamp(point, drawing))
  return bar && { muscelCampEnts: dots, tensionBarsEnts: [bar] }
}

/** A tie between two dots that are there already. */
export function tensionBarBetween(dots: readonly Outline[], drawing: DbDrawing, isCrossed: boolean) {
  const [first, second] = dots.map(barCenter)
  const { stirrupLineWeight: width } = drawnSizes(drawing)
  const thickest = Math.max(...dots.map(({ dataArray: [half] }) => half.startWidth))
  return first && second && tensionBar(first, second, { radius: thickest + width / 2, width, isCrossed })
}

export interface StirrupOptions {
  /** Two opposite corners of the concrete, or with `isPolygon` the corners of the stirrup. */
  points: readonly Point[]
  /** How many legs it has from top to bottom, those at its sides among them. */
  legs?: number
  /** Of a rectangle that is turned, in radians. */
  angle?: number
}

/** The stirrup, and behind it a tie for each leg between its sides. Nothing where there is no room for one. */
export function createStirrup(
  { points, legs = 2, angle = 0 }: StirrupOptions,
  drawing: DbDrawing,
  { ignoreProtectionLayer = false, isPolygon = false } = {},
): PolylineShape[] {
  const { protectionLayer, LR_LineWeight, stirrupLineWeight: width } = drawnSizes(drawing)
  const corners = isPolygon ? points : rectangle(points[0], points[1], angle)
  if (corners.length < 3) return []
  const outline = itemsThrough(
    corners.map(({ x, y }) => ({ x, y })),
    true,
  )
  const inset = ignoreProtectionLayer ? 0 : protectionLayer + width / 2
  const [dataArray, more] = offsetTowards(outline, inset, getPointAboutPolyline({ dataArray: outline }))
  if (!dataArray || more) return []
  const stirrup = polylineShape(asWideAs(dataArray, width))
  const [a, b, c, d] = dataArray.map((item) => item.startPoint)
  if (isPolygon || dataArray.length !== 4) return [stirrup]
  // Between the upper and the lower bars, which lie within the stirrup.
  const radius = LR_LineWeight + width / 2
  const inner = Array.from({ length: Math.max(0, legs - 2) }, (_, i) => (i + 1) / (legs - 1))
  const ties = inner.flatMap((at) => {
    const [bottom, top] = [lerp(a, b, at), lerp(d, c, at)]
    const up = unit(sub(top, bottom))
    return tensionBar(along(bottom, up, radius), along(top, up, -radius), { radius, width }) ?? []
  })
  return [stirrup, ...ties]
}

/** Its lower side comes first, whichever corners were given. */
function rectangle(first: Point, second: Point, angle: number): Point[] {
  const [a, b] = [first, second].map((point) => rotateVector(point, -angle))
  const [minX, maxX] = [Math.min(a.x, b.x), Math.max(a.x, b.x)]
  const [minY, maxY] = [Math.min(a.y, b.y), Math.max(a.y, b.y)]
  if (maxX - minX < 1e-6 || maxY - minY < 1e-6) return []
  return [
    { x: minX, y: minY },
    { x: maxX, y: minY },
    { x: maxX, y: maxY },
    { x: minX, y: maxY },
  ].map((point) => rotateVector(point, angle))
}
