import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbPolyline } from '#database/entities/polyline/polyline.ts'
import type { TextRun } from '#database/entities/text/delta.ts'
import { centerPos, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance, sub } from '#geometry/base/vec.ts'
import { BOOK_LAYER, isFrame } from '../../objects/frame/calculationFileInfo.ts'
import { getCalcBookLayerSetting, layerNames } from '../../settings/settings.ts'

/** Frames of calculation books, also those that somebody has drawn himself. */
export const isBookFrame = (entity: DbEntity): boolean =>
  entity instanceof DbPolyline && entity.layer?.name === BOOK_LAYER.name

/** A calculation as it is drawn, and the point by which it lies on others. */
export interface Book {
  entities: readonly DbEntity[]
  box: Bbox
  basePoint: Point
}

/** Lower left corners, centres, or upper left corners lie on each other. */
export const alignTypes = ['1', '2', '3'] as const
export type AlignType = (typeof alignTypes)[number]

function alignPoint(box: Bbox, type: AlignType): Point {
  if (type === '2') return centerPos(box)
  return { x: box.minX, y: type === '3' ? box.maxY : box.minY }
}

/** What belongs to a frame: what came with it, else what lies within. */
function contentOf(frame: DbEntity): DbEntity[] {
  const { drawing } = frame
  const ids = (isFrame(frame) && frame.customedProps.entitiesIds) || []
  const known = ids.flatMap((id) => (drawing.getObject(id) as DbEntity | undefined) ?? [])
  if (known.length) return known
  const { minX, minY, maxX, maxY } = frame.bbox()
  return drawing.activeEntities.filter((entity) => {
    const { x, y } = centerPos(entity.bbox())
    return x >= minX && x <= maxX && y >= minY && y <= maxY
  })
}

/** A frame stands for its content. What was said above an earlier result is no part of a calculation. */
export function calculationOf(picked: readonly DbEntity[]): DbEntity[] {
  const all = new Set(picked.flatMap((entity) => (isBookFrame(entity) ? contentOf(entity) : entity)))
  return [...all].filter((entity) => !entity.isDestroyed() && entity.layer?.name !== BOOK_LAYER.name)
}

/** The point by which it lies on others is a picked one, or that of its box. */
export function bookOf(picked: readonly DbEntity[], alignment: Point | AlignType): Book {
  const entities = calculationOf(picked)
  const box = mergeBboxArray(entities.map((entity) => entity.bbox()))
  return { entities, box, basePoint: typeof alignment === 'string' ? alignPoint(box, alignment) : alignment }
}

/** The layers on which calculations write. */
export const calculateBoolLayers = (drawing: DbDrawing): string[] =>
  Object.values(getCalcBookLayerSetting(drawing).properties)
    .filter(({ disabled }) => !disabled)
    .flatMap(layerNames)

// ----- texts that say the same of the same place -----

export interface BookText {
  text: string
  layer: string
  /** From the base point of its book. */
  at: Point
  height: number
}

export type EntityText = BookText & { entity: DbEntity }

export function textsOf({ entities, basePoint }: Book, layers: readonly string[]): EntityText[] {
  return entities.flatMap((entity) => {
    const { attrs, isText } = entity
    const layer = entity.layer?.name ?? ''
    if (!isText || attrs.delta === undefined || !layers.includes(layer)) return []
    const text = (entity as DbEntity & { getTextContent(): string }).getTextContent().trim()
    const at = sub((attrs.position as Point | undefined) ?? centerPos(entity.bbox()), basePoint)
    return [{ entity, text, layer, at, height: Number(attrs.fontSize) || 300 }]
  })
}

/** Farther away, in heights of the text, stands what is said of something else. */
const REACH = 10

/** In a book that was merged while it was imported, texts that differ lie on each other. */
const liesOn = (one: BookText, other: BookText): boolean => distance(one.at, other.at) < one.height / 100

/** Finds the nearest of many without looking at all of them. */
class Nearest<T extends BookText> {
  private readonly texts: T[]
  constructor(texts: readonly T[]) {
    this.texts = texts.toSorted((a, b) => a.at.x - b.at.x)
  }
  /** Of the first text that doesn't stand further left. */
  private from(x: number): number {
    let [low, high] = [0, this.texts.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if (this.texts[middle].at.x < x) low = middle + 1
      else high = middle
    }
    return low
  }
  /** Those that lie on a text, with itself. */
  on(text: BookText): T[] {
    const { at, height } = text
    const found: T[] = []
    for (let i = this.from(at.x - height / 100); this.texts[i]?.at.x <= at.x + height / 100; i++)
      if (liesOn(text, this.texts[i])) found.push(this.texts[i])
    return found
  }
  to({ at, height }: BookText): T | undefined {
    const { texts } = this
    let best: T | undefined
    let reach = REACH * height
    const low = this.from(at.x)
    const look = (text: T): boolean => {
      if (Math.abs(text.at.x - at.x) > reach) return false
      const away = distance(text.at, at)
      if (away < reach || (away === reach && !best)) [best, reach] = [text, away]
      return true
    }
    for (let i = low; i < texts.length && look(texts[i]); i++);
    for (let i = low - 1; i >= 0 && look(texts[i]); i--);
    return best
  }
}

/** Pairs whose texts are each other's nearest, or lie on those. Only those of one kind are compared. */
export function pairTexts<T extends BookText>(
  base: readonly T[],
  others: readonly T[],
  kindOf: (text: T) => string | undefined,
): [T, T][] {
  const byKind = (texts: readonly T[]) => {
    const kinds = new Map<string, T[]>()
    for (const text of texts) {
      const kind = kindOf(text)
      if (kind === undefined) continue
      const known = kinds.get(kind)
      if (known) known.push(text)
      else kinds.set(kind, [text])
    }
    return kinds
  }
  const there = byKind(others)
  return [...byKind(base)].flatMap(([kind, own]) => {
    const found = there.get(kind)
    if (!found) return []
    const [near, back] = [new Nearest(found), new Nearest(own)]
    return own.flatMap((text): [T, T][] => {
      const other = near.to(text)
      const nearest = other && back.to(other)
      return nearest && liesOn(nearest, text) ? near.on(other).map((one) => [text, one]) : []
    })
  })
}

// ----- merging -----

const NUMBER = /\d+(?:\.\d+)?/g

/** Texts of one form differ in their numbers alone. */
export const formOf = ({ layer, text }: BookText): string => `${layer} ${text.replace(NUMBER, '#')}`

export const CHANGED = '134'

/** The first text with the greatest of each number; those that come from another one stand out. */
export function greatest(text: string, others: readonly string[]): { runs: TextRun[]; isChanged: boolean } {
  const numbers = others.map((other) => other.match(NUMBER) ?? [])
  const runs: TextRun[] = []
  let isChanged = false
  let end = 0
  const add = (insert: string, attributes?: TextRun['attributes']) => {
    const last = runs.at(-1)
    if (last && !last.attributes && !attributes) last.insert += insert
    else if (insert) runs.push({ insert, ...(attributes && { attributes }) })
  }
  for (const [i, match] of [...text.matchAll(NUMBER)].entries()) {
    const [own] = match
    const value = numbers.reduce((most, list) => (Number(list[i]) > Number(most) ? list[i] : most), own)
    add(text.slice(end, match.index))
    add(value, value === own ? undefined : { color: CHANGED })
    isChanged ||= value !== own
    end = match.index + own.length
  }
  add(text.slice(end))
  return { runs, isChanged }
}

// ----- comparing -----

export interface CompareRatio {
  minRatio: number
  maxRatio: number
}
export interface RatioResult {
  ratio: string
  type: 'inRange' | 'outRange'
}
export interface MergeStatus {
  inCompareRatio: number
  outCompareRatio: number
}

const PARTS = 3
const partsOf = (text: string): string[] => (text.split('(%)').at(-1) ?? '').split('-')

/** Texts such as "(%)1.20-0.80-1.00" hold ratios. */
export const hasRatios = (text: string): boolean => partsOf(text).length >= PARTS

/** Notes how the values of two such texts relate, part by part. */
export function compareRatioValue<T>(
  s1: string,
  s2: string,
  text: T,
  compareRatioEnts: { ent: T; textCompare: RatioResult[] }[],
  { minRatio, maxRatio }: CompareRatio,
  mergeStatus: MergeStatus,
): void {
  if (!hasRatios(s1) || !hasRatios(s2)) return
  const second = partsOf(s2)
  const textCompare = partsOf(s1).map((part, i): RatioResult => {
    const divided = Number(part) / Number(second[i])
    const ratio = Number.isNaN(divided) ? 1 : divided === Number.POSITIVE_INFINITY ? 1000 : divided
    const isIn = ratio >= minRatio && ratio <= maxRatio
    if (isIn) mergeStatus.inCompareRatio++
    else mergeStatus.outCompareRatio++
    return {
      ratio: Number.isFinite(divided) || Number.isNaN(divided) ? ratio.toFixed(2) : '1000',
      type: isIn ? 'inRange' : 'outRange',
    }
  })
  compareRatioEnts.push({ ent: text, textCompare })
}

/** The ratios in place of the text, coloured by whether they lie in the range. */
export function generateTextDelta(textItem: readonly RatioResult[]): string {
  const look = { widthFactor: 0.7, height: 1 }
  const runs = textItem
    .slice(0, PARTS)
    .flatMap(({ ratio, type }, i): TextRun[] => [
      ...(i ? [{ insert: '-', attributes: { color: CHANGED, ...look } }] : []),
      { insert: ratio, attributes: { color: type === 'inRange' ? '212' : CHANGED, ...look } },
    ])
  return JSON.stringify(runs)
}
