import type { DbDrawing } from '../drawing/drawing.ts'
import {
  electricLineTypeMap,
  hvacLineTypeMap,
  isoLineTypeMap,
  type LineTypeTable,
  lineTypeMap,
  wsdLineTypeMap,
} from './lineTypeTables.ts'
import type { LineTypeRecord, ShapeItem } from '../objects/renderer.ts'
import type { DbStyledObject } from '../objects/styledObject.ts'

export { electricLineTypeMap, hvacLineTypeMap, isoLineTypeMap, lineTypeMap, wsdLineTypeMap }

export const LINE_TYPE = { default: 'Continuous', byLayer: 'ByLayer', byBlock: 'ByBlock', dash: 'DASHED' } as const
export const LineFileType = { ACAD: 'acad', ACADISO: 'acadiso' } as const

/** The standard line weights; plot styles name them by place, from 1. */
export const lineWeightList = [
  0, 5, 9, 13, 15, 18, 20, 25, 30, 35, 40, 50, 53, 60, 70, 80, 90, 100, 106, 120, 140, 158, 200, 211,
] as const

const wide = new Map<number, number>([
  [140, 13.5],
  [158, 14],
  [200, 16],
  [211, 16.5],
])

/** Stroke width in screen pixels of a weight in hundredths of a millimetre. */
export function getStrokeWidth(value: number): number {
  return value <= 25 ? 1 : (wide.get(value) ?? Math.max(1, value / 10))
}

export const LineWeight = {
  getStrokeWidth,
  defaults: lineWeightList,
  /** Label in a selector to value. */
  mappings: {
    ByLayer: -1,
    ByBlock: -2,
    Default: -3,
    ...Object.fromEntries(lineWeightList.map((w) => [`${(w / 100).toFixed(2)} mm`, w])),
  } as Record<string, number>,
}

const iso = (lineFileType?: string) => (lineFileType === LineFileType.ACADISO ? isoLineTypeMap : undefined)

/** Always a record: a name that nobody knows is drawn continuous. */
export function getStrokeDashArray(
  name: string,
  own?: LineTypeTable,
  lineFileType?: string,
  ofPlugins?: LineTypeTable,
): LineTypeRecord {
  // Asked for everything that is drawn: lists of tables would be made each time.
  const found =
    own?.get(name) ??
    iso(lineFileType)?.get(name) ??
    lineTypeMap.get(name) ??
    electricLineTypeMap.get(name) ??
    hvacLineTypeMap.get(name) ??
    wsdLineTypeMap.get(name) ??
    ofPlugins?.get(name)
  if (found) return found
  return lineTypeMap.get(LINE_TYPE.default) as LineTypeRecord
}

/** The tables of the disciplines are not asked: their line types have length 0 here. */
export function getPatternLength(name: string, own?: LineTypeTable, lineFileType?: string): number {
  const found = own?.get(name) ?? iso(lineFileType)?.get(name) ?? lineTypeMap.get(name)
  return found?.patternLength ?? 0
}

const hasText = (record: LineTypeRecord) => record.shapeItems.some((item) => item.text)

function textStyleOf(drawing: DbDrawing, item: ShapeItem) {
  const own = item.styleId ? drawing.getObject(item.styleId) : undefined
  return own ?? drawing.textStyles.find((style) => style.attrs.name === 'LINETYPE_TEXT')
}

/** Line types are written down for paper, and with long dashes: a quarter of them suits a plan. */
const DASHES = 0.25

/** Whoever has set a scale for all line types of the drawing wants no other one for single objects. */
export const dashesFor = ({ systemVariable: { ltscale = 1 } }: DbDrawing, ratio: number): number | undefined =>
  ltscale === 1 ? DASHES * ratio : undefined

const DEFAULT_TEXT_SIZE = 3

/**
 * Texts in a line type take font and size from the drawing's styles. The tables are shared by all drawings, so each
 * drawing prepares a copy of its own, once for each line type; it falls when a text style or the line type changes.
 */
function prepared(drawing: DbDrawing, record: LineTypeRecord): LineTypeRecord {
  if (!hasText(record)) return record
  const known = drawing.preparedLineTypes.get(record)
  if (known) return known
  const made = {
    ...record,
    shapeItems: record.shapeItems.map((item) => {
      if (!item.text) return item
      const style = textStyleOf(drawing, item)
      return style
        ? { ...item, style: style.attrs.fileName, fontSize: style.attrs.textSize || 1 }
        : { ...item, fontSize: DEFAULT_TEXT_SIZE }
    }),
  }
  drawing.preparedLineTypes.set(record, made)
  return made
}

const tableRecord = ({ drawing, lineTypeName }: DbStyledObject) =>
  getStrokeDashArray(
    lineTypeName,
    drawing.getLineTypeMap(),
    drawing.systemVariable.lineFileType,
    drawing.options.lineTypes,
  )

export function getLineTypeOf(entity: DbStyledObject): LineTypeRecord {
  return prepared(entity.drawing, tableRecord(entity))
}

export function getScaledLineTypeOf(entity: DbStyledObject): LineTypeRecord {
  const record = tableRecord(entity)
  const scale = record.shapeItems.length ? entity.getLineTypeScale() : 1
  if (scale === 1 && !hasText(record)) return record
  return {
    ...record,
    patternLength: record.patternLength * scale,
    shapeItems: record.shapeItems.map(({ fontSize: _fontSize, ...item }) => {
      const scaled: ShapeItem = { ...item, dashLength: item.dashLength * scale }
      if (!item.text) return scaled
      const style = textStyleOf(entity.drawing, item)
      if (style) scaled.style = style.attrs.fileName
      scaled.scale = (item.scale ?? 1) * scale * (style ? style.attrs.textSize || 1 : DEFAULT_TEXT_SIZE)
      if (item.offset) scaled.offset = { x: item.offset.x * scale, y: item.offset.y * scale }
      return scaled
    }),
  }
}

export interface LineTypePreview {
  attrs: { lineType: string; name: string; color: string }
  lineImgSrc: string
}

/** One picture for each line type, for selectors. */
export function lineTypeMapToPreview(
  table: LineTypeTable,
  own: LineTypeTable | undefined,
  drawing: DbDrawing,
  width = 120,
  height = 30,
): LineTypePreview[] {
  return [...table.keys()].map((name) => {
    const length = getPatternLength(name, own, drawing.systemVariable.lineFileType) || 30
    const color = '#333'
    const lineImgSrc = drawLine(drawing, length, { color, lineWeight: 40, lineType: name }, width, height)
    return { attrs: { lineType: name, name, color }, lineImgSrc }
  })
}

/** A picture of a line that is four patterns long. */
export function drawLine(
  drawing: DbDrawing,
  patternLength: number,
  style: { color?: string; lineWeight?: number; lineType?: string },
  width: number,
  height: number,
): string {
  const lineTypeScale = 1 / (drawing.systemVariable.ltscale || 1)
  const ends = { x1: 5, y1: 10, x2: 5 + 4 * patternLength, y2: 10 }
  const line = drawing.createPreviewEntity('line', { ...ends, lineTypeScale, ...style })
  const request = { models: [line], imageWidth: width, imageHeight: height, resImage: '' }
  drawing.events.modelsToImage.dispatch(request)
  return request.resImage
}
