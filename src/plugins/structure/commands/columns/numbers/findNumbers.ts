import { paperRatio } from '#commands/draw/paperRatio.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { isDbMLeader } from '#database/entities/mleader/mleader.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { createByCenterAndDistance, expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { vertices } from '#geometry/polyline/items.ts'
import { nearestOnItem } from '#geometry/polyline/segments.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { type ColumnOutline, columnOutline, isColumn } from '../columnTest.ts'

/** Which texts are the numbers of columns, and what leads from them to their columns. */

/** How a leader is drawn: not at all, straight to the text, or with a level piece under it. */
export type LeaderType = 'none' | 'oblique' | 'polyline'

/** Names of layers. */
export interface NumberLayers {
  numberLayers: readonly string[]
  leaderLayers: readonly string[]
  outlineLayers: readonly string[]
}

export interface ColumnNumberSettings extends NumberLayers {
  leaderType: LeaderType
  /** The text stands on the other side of its leader. */
  flipText: boolean
}

export interface NumberedColumn {
  column: DbEntity
  /** From the column to the text. */
  lines: DbEntity[]
}

/** Leaders may be drawn by hand: shares of the height of the letters. */
const TOUCH = 0.1
/** So far from its column a text without a visible leader is looked for. */
const FAR = 30

export function nearestOnOutline({ items }: ColumnOutline, point: Point): Point {
  const places = items.map((item) => nearestOnItem(item, point))
  return places.reduce((best, place) => (place.distance < best.distance ? place : best)).point
}

/** The corners of a text, counter-clockwise from the lower left one as it is read. */
export function textCorners(text: DbMultiText): Point[] {
  const { leftBottom, rightBottom, rightTop, leftTop } = text.getTextAreaAroundPoints()
  return [leftBottom, rightBottom, rightTop, leftTop]
}

/** From one end of an open line to the other. */
export function pathOf(entity: DbEntity): Point[] | undefined {
  if (isDbLine(entity)) {
    const { x1, y1, x2, y2 } = entity.attrs
    return [
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]
  }
  return isDbPolyline(entity) && !entity.attrs.closed ? vertices(entity.dataArray()) : undefined
}

/** The column on whose outline a leader ends, or in which. */
export function columnAt(drawing: DbDrawing, point: Point, outlineLayers: readonly string[], tol: number) {
  const test = { layers: outlineLayers, judgedBy: 'block' } as const
  return entitiesHere(drawing, createByCenterAndDistance(point, tol)).find((entity) => {
    const outline = !entity.isDestroyed() && isColumn(entity, test) ? columnOutline(entity) : undefined
    return outline !== undefined && isOnColumn(outline, point, tol)
  })
}
export const isOnColumn = (outline: ColumnOutline, point: Point, tol: number): boolean =>
  isPointInPoly(point, outline.points) || distance(nearestOnOutline(outline, point), point) <= tol

interface Leader {
  entity: DbEntity
  path: Point[]
}
const isHidden = ({ path }: Pick<Leader, 'path'>) => path.every((point) => samePoint(point, path[0]))

/** Which column a point belongs to, for those who know where the columns are. */
export type ColumnFinder = (point: Point, tol: number) => DbEntity | undefined

/** A line on a layer of leaders that ends on a column leads on to the line under the text, or to the text itself. */
export function findTextAssociatedColumnAndLine(
  text: DbMultiText,
  { numberLayers, leaderLayers, outlineLayers }: NumberLayers,
  find: ColumnFinder = (point, tol) => columnAt(text.drawing, point, outlineLayers, tol),
  outlineOf: (column: DbEntity) => ColumnOutline | undefined = columnOutline,
): NumberedColumn | null {
  if (!numberLayers.includes(text.layer?.name ?? '')) return null
  const { drawing } = text
  const height = text.getFontSize()
  const tol = height * TOUCH
  const corners = textCorners(text)
  const away = (point: Point) =>
    isPointInPoly(point, corners)
      ? 0
      : Math.min(...corners.map((corner, i) => distanceToSegment(corner, corners[(i + 1) % corners.length], point)))
  const leadersIn = (box: Parameters<typeof entitiesHere>[1]): Leader[] =>
    entitiesHere(drawing, box).flatMap((entity) => {
      const path = leaderLayers.includes(entity.layer?.name ?? '') && !entity.locked ? pathOf(entity) : undefined
      return path?.length ? { entity, path } : []
    })
  const columnOf = (point: Point) => find(point, tol)
  const near = leadersIn(expandBbox(text.bbox(), height))
  const shown = near.filter((one) => !isHidden(one))

  const found = shown.flatMap(({ entity, path }): (NumberedColumn & { distance: number })[] =>
    [path, path.toReversed()].flatMap((way) => {
      const [start, end] = [way[0], way[way.length - 1]]
      if (away(end) > height) return []
      const column = columnOf(start)
      if (column) {
        const underline = near.find(
          (other) =>
            other.entity !== entity &&
            other.path.some((point) => samePoint(point, end, tol)) &&
            other.path.every((point) => away(point) <= height),
        )
        return { column, lines: [entity, ...(underline ? [underline.entity] : [])], distance: away(end) }
      }
      // Under the text, with a leader that comes from somewhere else.
      return leadersIn(createByCenterAndDistance(start, tol)).flatMap((other) => {
        const [first, last] = [other.path[0], other.path[other.path.length - 1]]
        const from = samePoint(first, start, tol) ? last : samePoint(last, start, tol) ? first : undefined
        const numbered = other.entity !== entity && from ? columnOf(from) : undefined
        return numbered ? { column: numbered, lines: [other.entity, entity], distance: away(end) } : []
      })
    }),
  )
  const [best] = found.sort((a, b) => a.distance - b.distance || b.lines.length - a.lines.length)
  if (best) return { column: best.column, lines: best.lines }

  // A leader that isn't seen has no length, and lies where it would begin.
  const hidden = leadersIn(expandBbox(text.bbox(), height * FAR)).filter(isHidden)
  for (const { path } of hidden.sort((a, b) => away(a.path[0]) - away(b.path[0]))) {
    const column = columnOf(path[0])
    const outline = column && outlineOf(column)
    if (!column || !outline || !samePoint(nearestOnOutline(outline, text.attrs.position), path[0], 1e-3)) continue
    const lines = hidden.filter((other) => samePoint(other.path[0], path[0])).map(({ entity }) => entity)
    return { column, lines: lines.slice(0, 2) }
  }
  return null
}

/** What the first leader of a number points at. */
export function columnOfNumber(
  entity: DbEntity,
  settings: NumberLayers,
  find: ColumnFinder = (point, tol) => columnAt(entity.drawing, point, settings.outlineLayers, tol),
): DbEntity | undefined {
  if (isDbMultiText(entity)) return findTextAssociatedColumnAndLine(entity, settings)?.column
  // Texts that are objects of their own don't go with the leader.
  if (!isDbMLeader(entity) || entity.childEntities().length) return undefined
  const arrow = entity.attrs.leaders[0]?.[0]?.[0]
  const height = entity.getEditTexts()[0]?.getFontSize() ?? 0
  return arrow && find(arrow, Math.max(height * TOUCH, 1))
}

export const isDraggableColumnNumber = (entity: DbEntity, settings: ColumnNumberSettings): boolean =>
  columnOfNumber(entity, settings) !== undefined

/** Such as "KZ1" or "GBZ12a", and no other remark on a column. */
export function isColumnNumber(entity: DbEntity): boolean {
  const text = isDbMLeader(entity) ? entity.getEditTexts()[0] : entity
  return isDbMultiText(text) && /^\p{L}{1,4}-?\d+[a-z]?$/u.test(text.getNormalString().trim())
}

/** Millimetres on paper: the largest letters in which numbers are written. */
const LETTERS = 7

/** A number with what leads to it: a text with lines of its own, or a multileader. */
export interface ShownNumber {
  text: DbEntity
  lines: DbEntity[]
}

/** All that point at an outline, whether the column stands there or has just gone. */
export function numbersAt(column: DbEntity, outline: ColumnOutline, layers: NumberLayers): ShownNumber[] {
  const { drawing } = column
  const box = getBboxFromPoints(outline.points)
  // Not every drawing says its scale, but letters are never much larger than what they name.
  const letters = Math.max(LETTERS * paperRatio(drawing), box.maxX - box.minX, box.maxY - box.minY)
  const find: ColumnFinder = (point, tol) => (isOnColumn(outline, point, tol) ? column : undefined)
  const found = new Map<DbEntity, ShownNumber>()
  for (const entity of entitiesHere(drawing, expandBbox(box, letters))) {
    if (isDbMLeader(entity) && columnOfNumber(entity, layers, find)) found.set(entity, { text: entity, lines: [] })
    const path = layers.leaderLayers.includes(entity.layer?.name ?? '') ? pathOf(entity) : undefined
    if (!path?.some((point) => isOnColumn(outline, point, letters))) continue
    const reach = letters * (isHidden({ path }) ? FAR : 1)
    for (const text of entitiesHere(drawing, expandBbox(getBboxFromPoints(path), reach))) {
      if (!isDbMultiText(text) || found.has(text)) continue
      const number = findTextAssociatedColumnAndLine(text, layers, find, () => outline)
      if (number) found.set(text, { text, lines: number.lines })
    }
  }
  return [...found.values()]
}

/** The numbers that a column has, with what leads to them. Those with a locked part stay as they are. */
export const writtenNumbers = (column: DbEntity, outline: ColumnOutline, layers: NumberLayers): DbEntity[] =>
  numbersAt(column, outline, layers)
    .filter(({ text }) => isColumnNumber(text))
    .map(({ text, lines }) => [text, ...lines])
    .filter((parts) => !parts.some(({ locked }) => locked))
    .flat()
