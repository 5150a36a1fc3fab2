import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { direction, footOnLine, isOnSegment, mirrorInLine } from '#geometry/line/lineMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, dot, pointTowards, polar, samePoint, side, sub } from '#geometry/base/vec.ts'
import type { DbAlignedDimension } from '../aligned/alignedDimension.ts'
import type { GeoAlignedDimension } from '../geoLinear.ts'
import type { DimensionAttrs } from '../record.ts'
import type { StyleOverrides } from '../style.ts'
import { type ChainItem, lineMiddle } from './chain.ts'
import { GeoAxisNetDimension } from './geoAxisNet.ts'
import { textRows } from './rows.ts'

/** Places for the text of one item of a chain, given as a temporary dimension. */

/** From the line to the other side of a text, relative to its height. */
const BACK = 1.2

const isAbove = (geo: GeoAlignedDimension) => ['top', 'external'].includes(geo.textStyle().vertical)
/** The direction, in degrees, in which the style keeps texts off the line. */
const awayAngle = (geo: GeoAlignedDimension) => geo.getTextAngle() + (isAbove(geo) ? 90 : -90)
/** From one row of texts to the next. */
const rowStep = (geo: GeoAlignedDimension) => geo.textGap + geo.getFontSize()

const measured = ({ attrs: { linePoint1, linePoint2 } }: DbAlignedDimension) => distance(linePoint1, linePoint2)

function frameOf(geo: GeoAlignedDimension) {
  const [text] = geo.getTextModels()
  const frame = text?.getTextAreaAroundPoints()
  return {
    width: frame ? distance(frame.leftBottom, frame.rightBottom) : 0,
    height: frame ? distance(frame.leftBottom, frame.leftTop) : 0,
    position: text?.attrs.position ?? geo.textPt,
  }
}
export const getTextWidth = (item: DbAlignedDimension): number => frameOf(item.toGeoDimension()).width

/** The middle of a text that stands over the middle of its line. */
function usualPoint(item: DbAlignedDimension, geo: GeoAlignedDimension): Point {
  const { vertical } = geo.textStyle()
  return geo.getTextOffset(lineMiddle(item.attrs), geo.textGap + geo.getFontSize() / 2, vertical, awayAngle(geo))
}
export const resetAlignedDimensionTextPt = (item: DbAlignedDimension, _drawing?: DbDrawing): Point =>
  usualPoint(item, item.toGeoDimension())

export const isTextWidthBiggerDimensionWidth = (item: DbAlignedDimension, _drawing?: DbDrawing): boolean =>
  getTextWidth(item) > measured(item)

/** One row farther out for a text without room; a basic chain leaves the others to their style. */
export function updateTextPt(item: DbAlignedDimension, _drawing?: DbDrawing, isBasic = false): Point | undefined {
  const geo = item.toGeoDimension()
  const usual = usualPoint(item, geo)
  if (measured(item) > frameOf(geo).width) return isBasic ? undefined : usual
  return polar(usual, rowStep(geo), toRadian(awayAngle(geo)))
}

/** On the other side of the line. */
export function downAlignedDimensionTextPt(item: DbAlignedDimension, drawing?: DbDrawing): Point {
  const geo = item.toGeoDimension()
  const [p1, p2] = geo.dimLinePoints
  const above = updateTextPt(item, drawing) as Point
  const below = mirrorInLine(p1, p2, above)
  const step = BACK * frameOf(geo).height
  const result = pointTowards(below, above, distance(above, below) < step ? -step : step)
  // A text that was not lifted needs no way back.
  return side(p1, p2, result) * side(p1, p2, below) > 0 ? result : below
}

/** 0 at the usual place, 1 elsewhere on that side of the line, 2 on the other. */
export function getTextDirection(item: DbAlignedDimension, _drawing?: DbDrawing): 0 | 1 | 2 {
  const { textPt } = item.attrs
  const geo = item.toGeoDimension()
  const usual = usualPoint(item, geo)
  if (!textPt || samePoint(textPt, usual)) return 0
  const [p1, p2] = geo.dimLinePoints
  return side(p1, p2, textPt) * side(p1, p2, usual) >= 0 ? 1 : 2
}

/** One text width onwards (1) or back along the line. */
export function mirrorTextPt(item: DbAlignedDimension, _drawing: DbDrawing | undefined, index: number): Point {
  const { linePoint1: a, linePoint2: b } = item.attrs
  const geo = item.toGeoDimension()
  const isBackwards = Math.abs(a.y - b.y) < 1e-6 ? b.x <= a.x : Math.abs(a.x - b.x) < 1e-6 && b.y <= a.y
  const way = (index === 1) === isBackwards ? -1 : 1
  return polar(usualPoint(item, geo), way * frameOf(geo).width, toRadian(geo.getTextAngle()))
}

/** Whether the text stands beside what it measures, and needs no leader. */
export function isTextPtPedalOnMid(item: DbAlignedDimension, _drawing?: DbDrawing): boolean {
  const { linePoint1, linePoint2 } = item.attrs
  const { position } = frameOf(item.toGeoDimension())
  return isOnSegment(linePoint1, linePoint2, footOnLine(linePoint1, linePoint2, position))
}

/** Stores a text point in a record, unless the text stands well without one. */
export function addOrDeleteTextPt(
  item: DbAlignedDimension,
  textPt: Point,
  attrs: DimensionAttrs,
  drawing?: DbDrawing,
): void {
  if (isTextWidthBiggerDimensionWidth(item, drawing) || !isTextPtPedalOnMid(item, drawing))
    Object.assign(attrs, { textPt, defaultTextPt: false })
  else {
    delete attrs.textPt
    delete attrs.defaultTextPt
  }
}

/** Lifts every second text that has no room; what was moved by hand is forgotten. */
export function replacedTexts(items: readonly ChainItem[], drawing: DbDrawing): ChainItem[] {
  return items.map(({ textPt: _text, defaultTextPt: _default, ...item }, i) => {
    const place = i % 2 ? updateTextPt(GeoAxisNetDimension.createTempDimension(item, drawing), drawing) : undefined
    return place ? { ...item, textPt: place, defaultTextPt: false } : item
  })
}

interface Measured {
  item: ChainItem
  dimension: DbAlignedDimension
  geo: GeoAlignedDimension
}

/**
 * The chain as it is drawn. Texts that nobody has moved and that don't fit step aside, and where two distances are too
 * short for their arrowheads, a dot stands between them.
 */
export function arrangedItems(items: readonly ChainItem[], drawing: DbDrawing): ChainItem[] {
  const known = items.map((item): Measured => {
    const dimension = GeoAxisNetDimension.createTempDimension(item, drawing)
    return { item, dimension, geo: dimension.toGeoDimension() }
  })
  return withDots(known, withSteppedTexts(known))
}

function withSteppedTexts(known: readonly Measured[]): ChainItem[] {
  const items = known.map(({ item }) => item)
  const [first] = known
  if (!first) return items
  const [origin, next] = first.geo.dimLinePoints
  const way = direction(origin, next)
  const texts = known.map(({ item, dimension, geo }) => {
    const [p1, p2] = geo.dimLinePoints
    const { width } = geo.getTextWH()
    // Level texts of a slanted chain stand on their lines, one below the other.
    const isAlong = geo.getTextOccupyWidth(p1, p2) > width * 0.999
    const isFree = getTextDirection(dimension) === 0
    const middle = isFree ? lineMiddle(item) : (item.textPt as Point)
    const away = distance(footOnLine(p1, p2, middle), middle)
    const row = isFree ? undefined : Math.round((away - geo.textGap - geo.getFontSize() / 2) / rowStep(geo))
    return { at: dot(sub(middle, origin), way), width, room: isAlong ? distance(p1, p2) : Infinity, row }
  })
  const rows = textRows(texts)
  return known.map(({ item, dimension, geo }, i) => {
    if (texts[i].row !== undefined || !rows[i]) return item
    const usual = usualPoint(dimension, geo)
    return { ...item, textPt: polar(usual, rows[i] * rowStep(geo), toRadian(awayAngle(geo))), defaultTextPt: false }
  })
}

function withDots(known: readonly Measured[], items: ChainItem[]): ChainItem[] {
  const isTight = known.map(({ geo }) => !geo.arrowIsInSide)
  return items.map((item, i) => {
    const arrow: StyleOverrides['arrow'] = {}
    if (isTight[i] && isTight[i - 1]) arrow.first = 'none'
    if (isTight[i] && isTight[i + 1]) arrow.second = 'dotSmall'
    if (!arrow.first && !arrow.second) return item
    return { ...item, dimensionInfo: { ...item.dimensionInfo, arrow: { ...item.dimensionInfo?.arrow, ...arrow } } }
  })
}
