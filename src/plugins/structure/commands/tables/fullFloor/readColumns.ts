import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { centerPos, countPointsBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance, sub } from '#geometry/base/vec.ts'
import { LayerFuncEnum } from '../../../names.ts'
import { getLayerAttrsByType } from '../../../settings/layers.ts'
import { getColumnLayerSetting, layerNames } from '../../../settings/settings.ts'
import { corners } from '../../bars/ties.ts'
import { columnOutline, isColumn } from '../../columns/columnTest.ts'
import { contentOf } from '../fillColumnTable.ts'
import type { ColumnInfo, SectionSize } from '../records.ts'

type Values = Partial<Pick<ColumnInfo, 'barB' | 'barH' | 'filletBar' | 'SC_hoop' | 'ARC' | 'hoop'>>

const NUMBER = String.raw`(\d+(?:\.\d+)?)`
const forms: readonly [RegExp, (...found: string[]) => Values][] = [
  [new RegExp(`^\\(${NUMBER}\\)$`), (ARC) => ({ ARC })],
  [new RegExp(`^G${NUMBER}-${NUMBER}$`), (close, wide) => ({ hoop: `${close}-${wide}` })],
  [new RegExp(`^SC${NUMBER}$`), (SC_hoop) => ({ SC_hoop })],
  [new RegExp(`^${NUMBER}-${NUMBER}$`), (barB, barH) => ({ barB, barH })],
  [new RegExp(`^${NUMBER}$`), (filletBar) => ({ filletBar })],
]

/** What a text of a calculation drawing says of its column; a text may have several lines. */
export function valuesOf(text: string): Values {
  const found = text.split(/\s+/).flatMap((word) =>
    forms.flatMap(([form, read]) => {
      const match = form.exec(word)
      return match ? [read(...match.slice(1))] : []
    }),
  )
  return Object.assign({}, ...found) as Values
}

const NO_VALUES = { barB: '0', barH: '0', filletBar: '0', SC_hoop: '0', ARC: '0', hoop: '0-0' }

export interface ReadColumn extends ColumnInfo {
  /** In the drawing it was read from. */
  place: Point
}

/** Of a column that is neither round nor a rectangle there is only the box. */
function columnAt(entity: DbEntity): { box: Bbox; size?: SectionSize } | undefined {
  const outline = columnOutline(entity)
  if (!outline || outline.points.length < 3) return undefined
  const box = countPointsBbox(outline.points)
  const { circle, items } = outline
  if (circle) return { box, size: { radius: Math.round(circle.radius) } }
  const points = corners(outline.points)
  const [a, b, c, d] = points
  const isRectangle =
    points.length === 4 &&
    items.every(({ type }) => type !== 'arc') &&
    Math.abs(distance(a, c) - distance(b, d)) < SKEW &&
    Math.abs(distance(a, b) - distance(c, d)) < SKEW
  if (!isRectangle) return { box }
  const sides = [distance(a, b), distance(b, c)]
  const isLevel = Math.abs(b.x - a.x) >= Math.abs(b.y - a.y)
  const [width, height] = isLevel ? sides : sides.toReversed()
  return { box, size: { width: Math.round(width), height: Math.round(height) } }
}
/** Millimetres by which a rectangle may be drawn askew. */
const SKEW = 1

/** Between the nearest edges. */
function gap(a: Bbox, b: Bbox): number {
  const dx = Math.max(a.minX - b.maxX, b.minX - a.maxX, 0)
  const dy = Math.max(a.minY - b.maxY, b.minY - a.maxY, 0)
  return Math.hypot(dx, dy)
}

const longest = ({ minX, maxX, minY, maxY }: Bbox) => Math.max(maxX - minX, maxY - minY)

interface TextGroup {
  box: Bbox
  values: Values
}

/** What calculation says of a column stands in lines below each other, each value once. */
function textGroups(texts: readonly DbEntity[]): TextGroup[] {
  const lines = texts
    .map((text) => ({ box: text.bbox(), values: valuesOf(contentOf(text)) }))
    .filter(({ values }) => Object.keys(values).length)
    .sort((a, b) => b.box.maxY - a.box.maxY)
  const groups: (TextGroup & { last: Bbox })[] = []
  for (const { box, values } of lines) {
    const letter = box.maxY - box.minY
    const isNext = ({ last, values: above }: (typeof groups)[number]) =>
      Math.abs(last.minX - box.minX) < letter &&
      last.minY - box.maxY < letter &&
      box.maxY < last.maxY &&
      !Object.keys(values).some((key) => key in above)
    const group = groups.find(isNext)
    if (group)
      Object.assign(group, { last: box, box: mergeBboxArray([group.box, box]), values: { ...group.values, ...values } })
    else groups.push({ box, last: box, values })
  }
  return groups
}

export const columnLayers = (drawing: DbDrawing): string[] => [
  ...layerNames(getColumnLayerSetting(drawing).properties.calculateBookLayer.columnOutline),
  getLayerAttrsByType(LayerFuncEnum.PILLAR, drawing).name as string,
]

/**
 * The columns of one floor with what the texts beside them say. Places count from the base point, so that floors which
 * are drawn side by side lie on each other. Those of other shapes are `odd`: their sections can't be told by sizes.
 */
export function getColumnInfoBySelect(
  selection: readonly DbEntity[],
  basePoint: Point,
  drawing: DbDrawing,
  elevation: string,
): { columns: ReadColumn[]; odd: DbEntity[] } {
  const layers = columnLayers(drawing)
  const odd: DbEntity[] = []
  const columns = selection.flatMap((entity) => {
    const column = isColumn(entity, { layers }) ? columnAt(entity) : undefined
    if (column && !column.size) odd.push(entity)
    return column ? [{ ...column, values: {} as Values }] : []
  })
  const texts = selection.filter((entity) => entity.isText)
  const textLayers = new Set(layerNames(getColumnLayerSetting(drawing).properties.calculateBookLayer.colText))
  const calculated = texts.filter((text) => textLayers.has(text.layer?.name ?? ''))
  for (const group of textGroups(calculated.length ? calculated : texts)) {
    // Also a column that isn't taken keeps what is said of it to itself.
    const [nearest] = columns
      .map((column) => ({ column, away: gap(column.box, group.box) }))
      .sort((a, b) => a.away - b.away)
    if (nearest && nearest.away <= longest(nearest.column.box)) Object.assign(nearest.column.values, group.values)
  }
  const read = columns.flatMap(({ box, size, values }) => {
    const place = centerPos(box)
    const own = { elevation, sectionSize: size, center: sub(place, basePoint), place }
    return size ? [{ ...own, ...NO_VALUES, ...values }] : []
  })
  return { columns: read, odd }
}
