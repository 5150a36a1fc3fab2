import { plainSigns } from '#common/page/typing.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, dot, sub, unit } from '#geometry/base/vec.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'

/** How elevations are measured, written and read. */

/** Drawing units in an elevation of 1. */
export const TEXT_RATIO = 1000
export const LINE_BREAK = '\n'
const LEVEL_ZERO = '±'
const NO_LABEL = ' '

export interface ElevationRow {
  elevation?: string
  floor?: string
}

export const isNumber = (text: string): boolean => text.trim() !== '' && Number.isFinite(Number(text))

/** Never a zero with a sign. */
const rounded = (value: number, fixed: number): string => {
  const text = value.toFixed(fixed)
  return Number(text) === 0 ? (0).toFixed(fixed) : text
}

/** As one writes it beside the mark: the level from which the others count has a sign of its own. */
export function getFixedContent(value: string, fixed: number): string {
  const figures = plainSigns(value)
  if (!isNumber(figures)) return value
  const text = rounded(Number(figures), fixed)
  return Number(text) === 0 ? LEVEL_ZERO + text : text
}

const bracketed = (text: string) => `(${text})`
/** Only a real pair. */
const withoutBrackets = (text: string): string => /^\((.*)\)$/.exec(text)?.[1] ?? text

interface Brackets {
  floorBracket?: boolean
  elevationBracket?: boolean
}

/** The contents of both texts. */
export function contentsOf(
  { fixed, floorBracket, elevationBracket }: Brackets & { fixed: number },
  rows: readonly ElevationRow[],
): { elevation: string; floor: string } {
  const kept = rows.filter(({ elevation, floor }) => elevation || floor)
  const values = kept.map(({ elevation }) => getFixedContent(elevation || '0', fixed))
  const labels = kept.map(({ floor }) => floor || NO_LABEL)
  return {
    elevation: values.map((text) => (floorBracket && text ? bracketed(text) : text)).join(LINE_BREAK),
    floor: labels.map((text) => (elevationBracket && text.trim() ? bracketed(text) : text)).join(LINE_BREAK),
  }
}

/** What the texts say, line by line. */
export function rowsOf({ floorBracket, elevationBracket }: Brackets, elevation = '', floor = ''): ElevationRow[] {
  const labels = floor.split(LINE_BREAK)
  return elevation.split(LINE_BREAK).map((line, i) => {
    const label = labels[i] ?? ''
    return {
      elevation: (floorBracket ? withoutBrackets(line) : line).replace(LEVEL_ZERO, ''),
      floor: (elevationBracket ? withoutBrackets(label) : label).trim(),
    }
  })
}

/** Of a single text whose runs say which elevation and storey they show; nothing for a plain text. */
export function contentsOfRuns(content: unknown): { whole: string; elevation: string; floor: string } | undefined {
  const runs: unknown = typeof content === 'string' && content.startsWith('[{') ? parsed(content) : content
  if (!Array.isArray(runs) || !runs.length) return undefined
  const rows = runs as { insert?: string; attributes?: ElevationRow }[]
  const own = rows.filter(({ attributes, insert }) => attributes?.elevation || attributes?.floor || insert?.trim())
  return {
    whole: rows.map(({ insert = '' }) => insert).join(''),
    elevation: own.map(({ attributes, insert = '' }) => attributes?.elevation ?? insert.trim()).join(LINE_BREAK),
    floor: own.map(({ attributes }) => attributes?.floor || NO_LABEL).join(LINE_BREAK),
  }
}
function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** The direction in which the user counts upwards. */
function upwards(drawing: DbDrawing): Point {
  const { yDir } = drawing.getCurrentUCS()?.attrs ?? {}
  return yDir ? unit(yDir) : { x: 0, y: 1 }
}

/** The point of elevation zero, when a point has this one. */
export function updatePositionOffSet(pos: Point, elevation: string, drawing: DbDrawing): Point {
  const value = Number(elevation.replace(LEVEL_ZERO, ''))
  const height = (Number.isFinite(value) ? value : 0) * TEXT_RATIO
  const up = upwards(drawing)
  // Heights are the same from there, unless the user's system is turned.
  if (up.y === 1 && Math.abs(pos.y - height) <= DEFAULT_TOL) return { x: 0, y: 0 }
  return along(pos, up, -height)
}

/** How high a point lies above that of elevation zero. */
export function getElevationData(
  pos: Point,
  offsetPoint: Point,
  fixed: number | undefined,
  drawing: DbDrawing,
): [{ elevation: string }] {
  const height = dot(sub(pos, offsetPoint), upwards(drawing))
  return [{ elevation: rounded(height / TEXT_RATIO, fixed ?? 0) }]
}

/** The same text for a point that lies elsewhere. What is no number says nothing about heights. */
export function movedElevation(text: string, from: Point, to: Point, fixed: number, drawing: DbDrawing): string {
  const bare = withoutBrackets(text)
  const value = bare.replace(LEVEL_ZERO, '')
  if (!isNumber(value)) return text
  const [{ elevation }] = getElevationData(to, updatePositionOffSet(from, value, drawing), fixed, drawing)
  const written = getFixedContent(elevation, fixed)
  return bare === text ? written : bracketed(written)
}
