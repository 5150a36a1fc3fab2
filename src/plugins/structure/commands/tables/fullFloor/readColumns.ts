import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { centerPos, countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance, sub } from '#geometry/base/vec.ts'
import { LayerFuncEnum } from '../../../names.ts'
import { getLayerAttrsByType } from '../../../settings/layers.ts'
import { getColumnLayerSetting, layerNames } from '../../../settings/settings.ts'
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

interface Column {
  box: Bbox
  size: SectionSize
}

function columnAt(entity: DbEntity): Column | undefined {
  const outline = columnOutline(entity)
  if (!outline || outline.points.length < 3) return undefined
  const box = countPointsBbox(outline.points)
  const { circle, points } = outline
  if (circle) return { box, size: { radius: Math.round(circle.radius) } }
  const [a, b, c] = points
  const isLevel = Math.abs(b.x - a.x) >= Math.abs(b.y - a.y)
  const sides = points.length === 4 ? [distance(a, b), distance(b, c)] : [box.maxX - box.minX, box.maxY - box.minY]
  const [width, height] = points.length === 4 && !isLevel ? sides.toReversed() : sides
  return { box, size: { width: Math.round(width), height: Math.round(height) } }
}

/** Between the nearest edges. */
function gap(a: Bbox, b: Bbox): number {
  const dx = Math.max(a.minX - b.maxX, b.minX - a.maxX, 0)
  const dy = Math.max(a.minY - b.maxY, b.minY - a.maxY, 0)
  return Math.hypot(dx, dy)
}

const longest = ({ box }: Column) => Math.max(box.maxX - box.minX, box.maxY - box.minY)

export const columnLayers = (drawing: DbDrawing): string[] => [
  ...layerNames(getColumnLayerSetting(drawing).properties.calculateBookLayer.columnOutline),
  getLayerAttrsByType(LayerFuncEnum.PILLAR, drawing).name as string,
]

/**
 * The columns of one floor with what the texts beside them say. Places count from the base point, so that floors which
 * are drawn side by side lie on each other.
 */
export function getColumnInfoBySelect(
  selection: readonly DbEntity[],
  basePoint: Point,
  drawing: DbDrawing,
  elevation: string,
): ReadColumn[] {
  const layers = columnLayers(drawing)
  const columns = selection.flatMap((entity) => {
    const column = isColumn(entity, { layers }) ? columnAt(entity) : undefined
    return column ? [{ ...column, values: {} as Values }] : []
  })
  const texts = selection.filter((entity) => entity.isText)
  const textLayers = new Set(layerNames(getColumnLayerSetting(drawing).properties.calculateBookLayer.colText))
  const calculated = texts.filter((text) => textLayers.has(text.layer?.name ?? ''))
  for (const text of calculated.length ? calculated : texts) {
    const box = text.bbox()
    const [nearest] = columns.map((column) => ({ column, away: gap(column.box, box) })).sort((a, b) => a.away - b.away)
    if (nearest && nearest.away <= longest(nearest.column))
      Object.assign(nearest.column.values, valuesOf(contentOf(text)))
  }
  return columns.map(({ box, size, values }) => {
    const place = centerPos(box)
    return { elevation, sectionSize: size, center: sub(place, basePoint), place, ...NO_VALUES, ...values }
  })
}
