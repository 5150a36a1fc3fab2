import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { KeyDimensionType, StoredKeySymbol } from '#common/protocol/extraction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { DbCurve } from '#database/entities/base/curve.ts'
import { bboxContain, bboxToPoints, expandBbox, getBboxFromPoints, isPointInBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { midPoint, samePoint } from '#geometry/base/vec.ts'
import { contentOf, cornersOfItem, type ExtractItem, isText } from '../rows/entityRows.ts'
import { equalExtract, type ShapeRecord, shapeOf } from './similar.ts'

/** By what a company tells its key dimensions: a block or a text beside them, or a frame around them. */
export interface KeySymbol {
  type: KeyDimensionType
  /** What it looks like, and of a block all that it holds. */
  imgSrc: ShapeRecord[]
  /** The text itself. */
  data: string
}

export function readSymbol({ symbolType, symbolJson }: StoredKeySymbol): KeySymbol {
  const { imgSrc = [], data = '' } = JSON.parse(symbolJson) as Partial<KeySymbol>
  return { type: symbolType, imgSrc, data }
}

/** What a block holds, wherever it is inserted. */
const heldIn = (entity: DbEntity): DbEntity[] | undefined =>
  entity.typeName === ObjectNameEnum.BlockReference ? definitionOf(entity)?.entities() : undefined

/** What the user has selected, as a symbol; nothing when nothing is. */
export function symbolOf(selected: readonly DbEntity[]): KeySymbol | undefined {
  const [first] = selected
  if (!first) return undefined
  const held = heldIn(first)
  if (held?.length) return { type: 'block', imgSrc: held.map(shapeOf), data: '' }
  if (isText(first)) return { type: 'text', imgSrc: [shapeOf(first)], data: contentOf(first) }
  return { type: 'nonBlock', imgSrc: selected.map(shapeOf), data: '' }
}

/** The blocks and texts of the drawing that are such a symbol. */
export function findKeyEntities(drawing: DbDrawing, entities: readonly DbEntity[], symbol: KeySymbol): DbEntity[] {
  if (symbol.type === 'text') return entities.filter((entity) => isText(entity) && contentOf(entity) === symbol.data)
  if (symbol.type === 'nonBlock') return []
  const known = new Map<string, boolean>()
  return entities.filter((entity) => {
    const held = heldIn(entity)
    if (!held) return false
    const id = String(entity.attrs.extractId)
    if (!known.has(id)) known.set(id, equalExtract(drawing, held, symbol.imgSrc))
    return known.get(id)
  })
}

const gapBetween = (a: Bbox, b: Bbox): number =>
  Math.hypot(Math.max(0, a.minX - b.maxX, b.minX - a.maxX), Math.max(0, a.minY - b.maxY, b.minY - a.maxY))

/** The row nearest to each of the symbols, if it is near at all. */
export function itemsBeside(symbols: readonly DbEntity[], items: readonly ExtractItem[], reach: number): ExtractItem[] {
  const marks = new Set(symbols)
  const boxes = items
    .filter(({ content }) => !marks.has(content))
    .map((item) => ({ item, box: getBboxFromPoints(cornersOfItem(item)) }))
  return symbols.flatMap((symbol) => {
    const box = symbol.bbox()
    let [best, least]: [ExtractItem | undefined, number] = [undefined, reach]
    for (const { item, box: other } of boxes) {
      const gap = gapBetween(box, other)
      if (gap <= least) [best, least] = [item, gap]
    }
    return best ? [best] : []
  })
}

// ----- frames -----

/** A frame is that much larger than its text at most. */
const MOST_GROWTH = 2

/** Whether four lines and arcs close a form, such as a slot, around the point. */
export function blockHasFormCircle(entities: readonly DbEntity[], point: Point): boolean {
  if (entities.length !== 4) return false
  const ends = entities.flatMap((entity) => (entity as DbCurve).getEndPoints().slice(0, 2))
  const corners = ends.filter((end, i) => ends.findIndex((other) => samePoint(other, end)) === i)
  return (
    corners.length === 4 &&
    corners.every((corner) => ends.filter((end) => samePoint(end, corner)).length === 2) &&
    isPointInBbox(getBboxFromPoints(corners), point)
  )
}

/** Whether somebody has drawn a frame around the text of a row, or its style does. */
export function isFramed(item: ExtractItem, search: (box: Bbox) => DbEntity[]): boolean {
  const { geo } = item
  if (geo?.textStyle().border || geo?.toleranceStyle().method === 'basic') return true
  const box = getBboxFromPoints(cornersOfItem(item))
  const [width, height] = [box.maxX - box.minX, box.maxY - box.minY]
  const around = expandBbox(box, (MOST_GROWTH * Math.min(width, height)) / 2)
  const near = search(around).filter((entity) => entity !== item.content && bboxContain(around, entity.bbox()))
  const isClosed = (entity: DbEntity) =>
    entity.typeName === ObjectNameEnum.Rect || (entity instanceof DbCurve && entity.closed())
  const parts = near.filter(({ typeName }) => typeName === ObjectNameEnum.Line || typeName === ObjectNameEnum.Arc)
  const [a, , c] = bboxToPoints(box)
  return (
    near.some((entity) => isClosed(entity) && bboxContain(entity.bbox(), box)) ||
    blockHasFormCircle(parts, midPoint(a, c))
  )
}
