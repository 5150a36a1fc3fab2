import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { isDbBlockReference } from '#database/entities/block/reference.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { along, cross, distinct, samePoint } from '#geometry/base/vec.ts'
import { distanceToLine } from '#geometry/line/lineMath.ts'
import { signedArea } from '#geometry/polygon/polygonMath.ts'
import { reverseItems } from '#geometry/polyline/items.ts'
import { itemBox, itemCenter, itemDirection, itemFraction, itemPointAt } from '#geometry/polyline/segments.ts'
import { DbCustomCornerPillar } from '../../../arch/objects/pillar/cornerPillar.ts'
import { isDbPillar } from '../../../arch/objects/pillar/pillar.ts'
import { itemsInto, type OwnAxes } from '../../shared/ownAxes.ts'

export interface ColumnTest {
  /** Names of the layers on which outlines are columns. Pillars are columns anywhere. */
  layers: readonly string[]
  /** Columns are drawn as hatches, and outlines are none. */
  isFilled?: boolean
  /** Of a block around a single thing: whether the layer of the block decides, or that thing alone. */
  judgedBy?: 'block' | 'content'
}

const outlines: ReadonlySet<string> = new Set([
  ObjectNameEnum.Circle,
  ObjectNameEnum.Rect,
  ObjectNameEnum.Polygon,
  ObjectNameEnum.Polyline,
  ObjectNameEnum.PolylinePlus,
])

/** Whether it could be the outline of a column, on whatever layer. */
export const isOutlineType = ({ typeName }: DbEntity): boolean => outlines.has(typeName)

export const isPillar = (entity: DbEntity): boolean => isDbPillar(entity) || entity instanceof DbCustomCornerPillar
const isBlock = (entity: DbEntity) => isDbBlockReference(entity) && !isDbCustomBlockEntity(entity)

/** What a block shows that holds one thing alone; anything else is itself. */
export function innermost(entity: DbEntity): DbEntity | undefined {
  if (!isBlock(entity)) return entity
  const content = (entity as DbEntity & { entities(): DbEntity[] }).entities()
  return content.length === 1 ? content[0] : undefined
}

export function isColumn(entity: DbEntity, { layers, isFilled, judgedBy = 'content' }: ColumnTest): boolean {
  if (isPillar(entity)) return true
  const own = entity.layer?.name
  const thing = innermost(entity)
  if (!thing) return false
  if (judgedBy === 'content' && isPillar(thing)) return true
  // Content on layer 0 takes the layer of its block.
  const inner = thing.layer?.name
  const layer = judgedBy === 'block' || !inner || inner === '0' ? own : inner
  if (!layer || !layers.includes(layer)) return false
  return isFilled ? thing.typeName === ObjectNameEnum.Hatch : isPillar(thing) || outlines.has(thing.typeName)
}

export interface ColumnOutline {
  /** Counter-clockwise, whatever the direction in which it was drawn; a circle is two halves. */
  items: PolylineItem[]
  /** Each corner once, in the same direction; of a round column the corners of its box. */
  points: Point[]
  /** Of a round column. */
  circle?: { center: Point; radius: number }
}

function circleOf(items: readonly PolylineItem[]): ColumnOutline['circle'] {
  const [first, second] = items
  if (items.length !== 2 || first.type !== 'arc' || second.type !== 'arc') return undefined
  const center = itemCenter(first)
  const isRound = Math.abs(first.radius - second.radius) < 1e-3 && samePoint(center, itemCenter(second), 1e-3)
  return isRound ? { center, radius: first.radius } : undefined
}

const boxAround = ({ center: { x, y }, radius: r }: NonNullable<ColumnOutline['circle']>): Point[] => [
  { x: x - r, y: y - r },
  { x: x + r, y: y - r },
  { x: x + r, y: y + r },
  { x: x - r, y: y + r },
]

/** Corners, and the middle of each arc, or a circle would have no area. */
export const pointsAlong = (items: readonly PolylineItem[]): Point[] =>
  items.flatMap((item) => [item.startPoint, ...(item.type === 'arc' ? [itemPointAt(item, 0.5)] : [])])

/** Units of the drawing by which a corner stands out of its side, and the sine by which a round side turns from the next. */
const [OUT, TURN] = [1e-3, 0.01]

/** Where the outline turns. Somebody may have divided a side, and a round end may go on from it. */
export function turningPoints(items: readonly PolylineItem[]): Point[] {
  const drawn = items.filter(
    ({ type, startPoint, endPoint }) => type === 'arc' || !samePoint(startPoint, endPoint, OUT),
  )
  return drawn.flatMap((item, i) => {
    const before = drawn.at(i - 1) as PolylineItem
    const isStraight = item.type !== 'arc' && before.type !== 'arc'
    const turns = isStraight
      ? distanceToLine(before.startPoint, item.endPoint, item.startPoint) > OUT
      : Math.abs(cross(itemDirection(before, true), itemDirection(item, false))) > TURN
    return turns ? item.startPoint : []
  })
}

/** Of round sides, the points that lie farthest in a direction and against it. */
export const farthestOnArcs = (items: readonly PolylineItem[], way: Point): Point[] =>
  items.flatMap((item) => {
    if (item.type !== 'arc') return []
    const center = itemCenter(item)
    return [item.radius, -item.radius]
      .map((reach) => along(center, way, reach))
      .filter((point) => itemFraction(item, point, OUT) !== undefined)
  })

/** Where a column stands; nothing of what has no outline. The result is worked out anew each time. */
export function columnOutline(entity: DbEntity): ColumnOutline | undefined {
  const curves = isBlock(entity)
    ? innermost(entity) && (entity as DbEntity & { explodeModel(): DbEntity[] }).explodeModel()
    : [entity]
  const drawn = (curves ?? []).flatMap((curve) => {
    const pillar = curve as DbEntity & { outline?(): DbEntity[] }
    return isPillar(curve) ? (pillar.outline?.() ?? []) : curve
  })
  const pieces = drawn.flatMap((curve) => (curve.toPolylineItem?.() ?? []) as PolylineItem | PolylineItem[])
  if (!pieces.length) return undefined
  const items = signedArea(pointsAlong(pieces)) < 0 ? reverseItems(pieces) : pieces
  const circle = circleOf(items)
  return { items, points: circle ? boxAround(circle) : distinct(items.map(({ startPoint }) => startPoint)), circle }
}

/** The box of an entity along axes. */
export function boxAlong(axes: OwnAxes | undefined, entity: DbEntity): Bbox {
  const items = axes?.angle ? (columnOutline(entity)?.items ?? []) : []
  return axes && items.length ? mergeBboxArray(itemsInto(axes, items).map(itemBox)) : entity.bbox()
}
