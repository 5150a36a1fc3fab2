/*
 * Makes the edits of the change command and reads typed values for them. An edit is built once and
 * may run many times, on clones for the preview and at last on the stored entity, so it depends
 * only on its arguments. The property table ties a keyword to the key that is set and to a reader,
 * whose undefined makes the stage ask again.
 */
import { isValidColorIndex, isValidColorName } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { plainNumber } from '#common/page/typing.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { LINE_TYPE, LineWeight, lineTypeMap } from '#database/core/tables/lineTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'

/** Changes an entity, or the copy that shows what will come. */
export type Edit = (entity: DbEntity, origin: DbEntity) => void

/** Moves the nearer end to the point; with ortho only so far that the line becomes horizontal. */
export const moveNearerEnd =
  (point: Point, isOrtho: boolean): Edit =>
  (entity) => {
    if (entity.typeName !== ObjectNameEnum.Line) return
    const { x1, y1, x2, y2 } = entity.attrs as { x1: number; y1: number; x2: number; y2: number }
    // At equal distances the end moves.
    const isStart = distance(point, { x: x1, y: y1 }) < distance(point, { x: x2, y: y2 })
    // Ortho takes y from the end that stays: for (100, 100) to (300, 140) and the point (90, 400),
    // the start goes to (90, 140).
    const y = isOrtho ? (isStart ? y2 : y1) : point.y
    // A new attrs object, by which ChangeCmd notices the change.
    entity.replaceAttrs({ ...entity.attrs, ...(isStart ? { x1: point.x, y1: y } : { x2: point.x, y2: y }) })
  }

export const setRadius =
  (circle: DbEntity, radius: number): Edit =>
  (entity, origin) => {
    // The entity may be a clone, so the origin tells whether this is the circle meant.
    if (origin === circle && radius > 0) entity.replaceAttrs({ ...entity.attrs, radius } as DbEntity['attrs'])
  }

export const setProperty =
  (key: string, value: unknown): Edit =>
  (entity) =>
    entity.setProperty(key, value)

// ----- properties by what is typed -----

export interface Property {
  key: string
  intlId: string
  abbreviation: string
  /** Undefined for a text that is no value of the property. */
  read(text: string, drawing: DbDrawing): unknown
}

/**
 * Typed in any case, stored in this spelling.
 */
const general: Record<string, string> = { bylayer: 'ByLayer', byblock: 'ByBlock' }

const numberIn = (text: string, from: number, to: number): number | undefined => {
  const value = Number(plainNumber(text))
  // Both limits are included. Text that is no number gives NaN, which fails both comparisons.
  return text && value >= from && value <= to ? value : undefined
}

const sameName = (text: string) => (name: string) => name.toLowerCase() === text.toLowerCase()

function readColor(text: string): string | undefined {
  const word = text.toLowerCase()
  const isColor = isValidColorIndex(text) || isValidColorName(text) || /^#[\da-f]{6}$/.test(word)
  // Colours are stored in lower case: '#FF00AA' becomes '#ff00aa'.
  return general[word] ?? (isColor ? word : undefined)
}

function readWeight(text: string): number | undefined {
  // The text may be the name itself or a number in millimetres: '0.5' is looked up as '0.50 mm'
  // and gives 50.
  const label = [text, `${numberIn(text, 0, 3)?.toFixed(2)} mm`]
  const name = Object.keys(LineWeight.mappings).find((known) => label.some((word) => sameName(word)(known)))
  return name === undefined ? undefined : LineWeight.mappings[name]
}

export const properties: readonly Property[] = [
  { key: 'color', intlId: 'word.color', abbreviation: 'C', read: readColor },
  {
    key: 'layerId',
    intlId: 'word.layer',
    abbreviation: 'LA',
    // The layer is typed by name but stored by its id.
    read: (text, drawing) => drawing.drawingLayers.find(({ name }) => sameName(text)(name))?.selId,
  },
  {
    key: 'lineType',
    intlId: 'noun.lineType',
    abbreviation: 'LT',
    // Gives the known spelling, not the typed one; the built-in names are searched before those of
    // the drawing.
    read: (text, drawing) =>
      [...Object.values(LINE_TYPE), ...drawing.getLineTypeMap().keys(), ...lineTypeMap.keys()].find(sameName(text)),
  },
  {
    key: 'lineTypeScale',
    intlId: 'noun.lineTypeScale',
    abbreviation: 'S',
    // The lower limit is the smallest positive number, so zero and negative scales are refused.
    read: (text) => numberIn(text, Number.MIN_VALUE, Number.MAX_VALUE),
  },
  { key: 'lineWeight', intlId: 'noun.lineWeight', abbreviation: 'LW', read: readWeight },
  {
    key: 'opacity',
    intlId: 'noun.opacity',
    abbreviation: 'TR',
    read: (text) => general[text.toLowerCase()] ?? numberIn(text, 0, 90),
  },
]
