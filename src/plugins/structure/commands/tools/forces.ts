/*
 * Reads forces out of texts, assigns them to outlines and works out where one force could replace
 * them all. Texts and outlines come in as entities; each text goes to one outline at most, and the
 * sums per outline are then weighed into a common centre. The symbols drawn for the result are
 * built here too, as plain records that a caller adds to the drawing. No state is kept between
 * calls, and the drawing is not changed.
 */
import type { PreviewRecord } from '#commands/framework/previews/previewSet.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { boxesMeet, type DbEntity } from '#database/core/objects/entity.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import { isDbCircle } from '#database/entities/circle/circle.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, polar } from '#geometry/base/vec.ts'
import { getPolygonGeoCenter } from '#geometry/polygon/polygonMath.ts'
import { lineItem } from '#geometry/polyline/items.ts'
import { isDbArchText } from '../../../arch/shared/texts/archText.ts'
import { type Drawn, textRecord } from '../../shared/drawn.ts'

/**
 * One stroke of a cross, running through the centre with the radius to either side.
 */
const stroke = (center: Point, radius: number, angle: number, width: number): PreviewRecord => {
  // The second end lies half a turn further on: radius 50 and angle 90 around (0, 0) run from (0,
  // 50) to (0, -50).
  const [from, to] = [angle, angle + 180].map((degrees) => polar(center, radius, toRadian(degrees)))
  return { typeName: ObjectNameEnum.PolylinePlus, dataArray: [lineItem(from, to, width, width)] }
}

/** A bold cross at the centre of an outline. */
export const createSingleCentroid = (center: Point): PreviewRecord[] => [
  stroke(center, 50, 45, 10),
  stroke(center, 50, 135, 10),
]

/** A cross in a circle with the force above it. */
export const createResultForce = (drawing: DbDrawing, center: Point, force: number): Drawn[] => [
  stroke(center, 50, 90, 0),
  stroke(center, 50, 0, 0),
  { typeName: ObjectNameEnum.Circle, cx: center.x, cy: center.y, radius: 50 },
  textRecord(drawing, String(force), { position: polar(center, 60, toRadian(90)), fontSize: 300 }),
]

const outlines: ReadonlySet<string> = new Set([
  ObjectNameEnum.Rect,
  ObjectNameEnum.Polygon,
  ObjectNameEnum.Polyline,
  ObjectNameEnum.PolylinePlus,
])
const isOutline = (entity: DbEntity): entity is DbCurve => outlines.has(entity.typeName)
/**
 * A circle is closed by nature; the other outlines must be closed, or they would have no area
 * whose centre could be taken.
 */
export const carriesForce = (entity: DbEntity): boolean => isDbCircle(entity) || (isOutline(entity) && entity.closed())

export const textIn = (entity: DbEntity): DbMultiText | undefined =>
  isDbMultiText(entity) ? entity : isDbArchText(entity) ? entity.getTextModel() : undefined

/** Whether a text stands in an outline, or so near that it is meant for it. */
export function isTextInEnt(text: DbMultiText, outline: DbEntity): boolean {
  const box = outline.bbox()
  // Boxes are compared first, so a text in the empty corner beside a slanted outline counts as
  // well.
  if (boxesMeet(text.bbox(), box)) return true
  if (isDbCircle(outline)) {
    const { cx, cy, radius } = outline.attrs
    // Up to one radius outside the edge: with a radius of 60 the text may start less than 120 from
    // the centre.
    return distance(text.attrs.position, { x: cx, y: cy }) < 2 * radius
  }
  if (!isOutline(outline)) return false
  // A fifth of the longer side, so a box of 500 by 300 reaches 100 beyond its outline.
  const reach = Math.max(box.maxX - box.minX, box.maxY - box.minY) / 5
  const { leftTop, leftBottom, rightTop, rightBottom } = text.getTextAreaAroundPoints()
  return [leftTop, leftBottom, rightTop, rightBottom].some((corner) => outline.getNearest(corner, reach) !== undefined)
}

/**
 * The cast is unchecked: anything but a circle must be a curve, as carriesForce makes sure for the
 * selection.
 */
export const centroidOf = (outline: DbEntity): Point =>
  isDbCircle(outline)
    ? { x: outline.attrs.cx, y: outline.attrs.cy }
    : getPolygonGeoCenter((outline as DbCurve).getTessellationPoints())

/** The sum of all numbers in a text. Digits of a name, such as N12, are none. */
export const forceIn = (text: string): number =>
  (text.match(/(?<![\p{L}\d.-])-?\d+(?:\.\d+)?/gu) ?? []).reduce((sum, number) => sum + Number(number), 0)

export interface Force {
  center: Point
  force: number
}

/** Where one force could stand for all; nothing when they cancel each other out. */
export function resultantOf(forces: readonly Force[]): Force | undefined {
  const sum = (of: (one: Force) => number) => forces.reduce((total, one) => total + of(one), 0)
  const force = sum((one) => one.force)
  // Both a guard for the division below and a tolerance for rounding: 0.1 + 0.2 - 0.3 leaves about
  // 5.6e-17, not 0. An empty list ends here too.
  if (Math.abs(force) < 1e-9) return undefined
  // The mean of the centres weighted by force. With opposite signs it can lie outside of them: 300
  // at x = 0 and -100 at x = 1000 give -100000 / 200 = -500.
  const center = {
    x: sum((one) => one.force * one.center.x) / force,
    y: sum((one) => one.force * one.center.y) / force,
  }
  // Rounded because the number gets written out; 0.1 + 0.2 would otherwise read
  // 0.30000000000000004.
  return { center, force: Number(force.toFixed(6)) }
}

/** The force of each outline. A text that could belong to several belongs to the nearest. */
export function forcesOn(outlines: readonly DbEntity[], texts: readonly DbMultiText[]): Force[] {
  // One entry per outline in the same order, which the filter below relies on when it looks up
  // outlines[i]. An outline without a text keeps the force 0.
  const forces = outlines.map((outline) => ({ center: centroidOf(outline), force: 0 }))
  for (const text of texts) {
    const { position } = text.attrs
    // The filter makes a new array, so sorting it leaves the order of the forces alone.
    const [nearest] = forces
      .filter((_, i) => isTextInEnt(text, outlines[i]))
      .sort((a, b) => distance(a.center, position) - distance(b.center, position))
    if (nearest) nearest.force += forceIn(text.getNormalString())
  }
  return forces
}
