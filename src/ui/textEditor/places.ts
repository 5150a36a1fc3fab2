import type { Sign } from '#commands/draw/multiText/runs.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { type Letter, VerticalMode } from '#database/entities/text/layoutTypes.ts'
import type { Point } from '#geometry/base/types.ts'

/** Where the caret can stand in a laid-out text. Coordinates are those of the letters: y points up. */

export interface Place {
  /** In characters from the beginning of the shown text. */
  offset: number
  x: number
  /** Of the base line. */
  y: number
  height: number
  /** In texts from top to bottom the column. */
  row: number
  /** In texts from top to bottom, where the caret lies flat and `y` is its own. */
  width?: number
  /** Behind the last letter of a wrapped row: the same offset as before the first one of the next. */
  isRowEnd?: boolean
}

export interface Frame {
  x: number
  y: number
  width: number
  height: number
}

type LaidOut = Pick<DbBaseText, 'getTextLayout' | 'getFontSize' | 'getVertical' | 'attrs'>
type PlacedLetter = { letter: Letter; row: number }

interface PlacedSign {
  offset: number
  length: number
  frame: Frame
  row: number
  isBreak: boolean
}

function frameOf(letters: readonly Letter[], size: number): Frame {
  const x = Math.min(...letters.map((letter) => letter.x))
  const y = Math.min(...letters.map((letter) => letter.y))
  const right = Math.max(...letters.map((letter) => letter.x + letter.width))
  const top = Math.max(...letters.map((letter) => letter.y + (letter.height || size)))
  return { x, y, width: right - x, height: top - y }
}

/** Signs without room of their own have none. */
function placedSigns(text: LaidOut, signs: readonly Sign[]): PlacedSign[] {
  const size = text.getFontSize()
  const all = text
    .getTextLayout()
    .flatMap(({ letters }, row) => letters.map((letter): PlacedLetter => ({ letter, row })))
  let at = 0
  let offset = 0
  return signs.flatMap(({ shown, letters: count, shift = 0 }) => {
    const own = all.slice(at + shift, at + shift + count)
    const start = offset
    at += count
    offset += shown.length
    if (!own.length) return []
    const letters = own.map(({ letter }) => letter)
    const isBreak = letters[0].kind === 'break'
    return [{ offset: start, length: shown.length, frame: frameOf(letters, size), row: own[0].row, isBreak }]
  })
}

export function placesOf(text: LaidOut, signs: readonly Sign[]): Place[] {
  const rows = text.getTextLayout()
  const size = text.getFontSize()
  const isVertical = text.getVertical()
  if (!rows.length) {
    if (isVertical) return [{ offset: 0, x: 0, y: 0, height: 0, width: size, row: 0 }]
    const { verticalMode } = text.attrs
    const y = verticalMode === VerticalMode.top ? -size : verticalMode === VerticalMode.middle ? -size / 2 : 0
    return [{ offset: 0, x: 0, y, height: size, row: 0 }]
  }
  const placed = placedSigns(text, signs)
  const end = signs.reduce((sum, { shown }) => sum + shown.length, 0)
  const places = placed.flatMap(({ offset, length, frame, row, isBreak }, i): Place[] => {
    const { x, y, width, height } = frame
    const place = isVertical ? { offset, x, y: y + height, height: 0, width, row } : { offset, x, y, height, row }
    const next = placed[i + 1]
    const after = { ...place, offset: offset + length, ...(isVertical ? { y } : { x: x + width }) }
    if (next ? next.row === row || isBreak : isBreak) return [place]
    return [place, next ? { ...after, isRowEnd: true } : { ...after, offset: end }]
  })
  // A break ends its row, and the caret behind it begins the next.
  const last = rows[rows.length - 1]
  if (!placed.length || placed[placed.length - 1].isBreak)
    places.push({
      offset: end,
      x: last.x,
      y: last.y,
      row: rows.length - 1,
      ...(isVertical ? { y: last.y + last.height, height: 0, width: size } : { height: size }),
    })
  return places
}

export const placeAt = (places: readonly Place[], offset: number, isRowEnd = false): Place =>
  (isRowEnd ? places.find((place) => place.isRowEnd && place.offset === offset) : undefined) ??
  places.find((place) => !place.isRowEnd && place.offset >= offset) ??
  places[places.length - 1]

/** How far a place is from a point: to its row, and within the row. */
const awayFromRow = ({ x, y, height, width }: Place, p: Point) =>
  Math.abs(width === undefined ? y + height / 2 - p.y : x + width / 2 - p.x)
const awayInRow = ({ x, y, width }: Place, p: Point) => Math.abs(width === undefined ? x - p.x : y - p.y)

const nearest = (places: readonly Place[], point: Point, away: (place: Place, point: Point) => number): Place =>
  places.reduce((best, place) => (away(place, point) < away(best, point) ? place : best))

const rowOf = (places: readonly Place[], row: number) => places.filter((place) => place.row === row)

export function placeNear(places: readonly Place[], point: Point): Place {
  const { row } = nearest(places, point, awayFromRow)
  return nearest(rowOf(places, row), point, awayInRow)
}

/** To the next row and the one before. Columns follow from right to left. */
const rowKeys = { across: ['ArrowDown', 'ArrowUp'], down: ['ArrowLeft', 'ArrowRight'] } as const

/** Where the keys that know of rows lead to; nothing for other keys. */
export function placeByKey(places: readonly Place[], from: Place, key: string): Place | undefined {
  const row = rowOf(places, from.row)
  if (key === 'Home') return row[0]
  if (key === 'End') return row[row.length - 1]
  const isVertical = from.width !== undefined
  const [next, previous] = rowKeys[isVertical ? 'down' : 'across']
  if (key === next || key === previous) {
    const other = rowOf(places, from.row + (key === next ? 1 : -1))
    return other.length ? nearest(other, from, awayInRow) : key === next ? places[places.length - 1] : places[0]
  }
  if (!isVertical || (key !== 'ArrowUp' && key !== 'ArrowDown')) return undefined
  const here = places.findIndex(({ offset, row: own }) => offset === from.offset && own === from.row)
  const at = here + (key === 'ArrowDown' ? 1 : -1)
  return places[Math.max(0, Math.min(at, places.length - 1))]
}

/** A little beyond the capitals, so that letters that reach lower are covered as well. */
export const lineRange = ({ y, height }: Pick<Place, 'y' | 'height'>): Pick<Frame, 'y' | 'height'> => ({
  y: y - 0.2 * height,
  height: 1.4 * height,
})

/** The frames of the signs between two places. */
export const framesBetween = (text: LaidOut, signs: readonly Sign[], from: number, to: number): Frame[] =>
  placedSigns(text, signs).flatMap(({ offset, frame: { x, y, width, height }, isBreak }) =>
    offset >= from && offset < to && !isBreak ? [{ x, width, ...lineRange({ y, height }) }] : [],
  )

/** The caret at a place. */
export function caretLine(place: Place): [Point, Point] {
  const { x, width } = place
  if (width !== undefined) return [place, { x: x + width, y: place.y }]
  const { y, height } = lineRange(place)
  return [
    { x, y },
    { x, y: y + height },
  ]
}
