import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { type Letter, VerticalMode } from '#database/entities/text/layoutTypes.ts'
import type { Point } from '#geometry/base/types.ts'

/** Where the caret can stand in a laid-out text. Coordinates are those of the letters: y points up. */

export interface Place {
  /** In characters from the beginning of the text. */
  offset: number
  x: number
  /** Of the base line. */
  y: number
  height: number
  row: number
}

/** How many characters of the content a letter stands for. */
const lengthOf = ({ placeholderChar, character }: Letter) => (placeholderChar ?? character).length

type LaidOut = Pick<DbBaseText, 'getTextLayout' | 'getFontSize' | 'attrs'>

export function placesOf(text: LaidOut): Place[] {
  const rows = text.getTextLayout()
  const size = text.getFontSize()
  if (!rows.length) {
    const { verticalMode } = text.attrs
    const y = verticalMode === VerticalMode.top ? -size : verticalMode === VerticalMode.middle ? -size / 2 : 0
    return [{ offset: 0, x: 0, y, height: size, row: 0 }]
  }
  const places: Place[] = []
  let offset = 0
  rows.forEach(({ letters, x, y }, row) => {
    for (const letter of letters) {
      places.push({ offset, x: letter.x, y: letter.y, height: letter.height || size, row })
      offset += lengthOf(letter)
    }
    const last = letters.at(-1)
    // A break ends its row, and the caret behind it begins the next.
    if (!last) places.push({ offset, x, y, height: size, row })
    else if (last.kind !== 'break' && row === rows.length - 1)
      places.push({ offset, x: last.x + last.width, y: last.y, height: last.height || size, row })
  })
  return places
}

export const placeAt = (places: readonly Place[], offset: number): Place =>
  places.find((place) => place.offset >= offset) ?? places[places.length - 1]

const nearest = (places: readonly Place[], x: number): Place =>
  places.reduce((best, place) => (Math.abs(place.x - x) < Math.abs(best.x - x) ? place : best))

const rowOf = (places: readonly Place[], row: number) => places.filter((place) => place.row === row)

export function placeNear(places: readonly Place[], { x, y }: Point): Place {
  const away = ({ y: base, height }: Place) => Math.abs(base + height / 2 - y)
  const { row } = places.reduce((best, place) => (away(place) < away(best) ? place : best))
  return nearest(rowOf(places, row), x)
}

/** Where the keys that know of rows lead to; nothing for other keys. */
export function placeByKey(places: readonly Place[], from: Place, key: string): Place | undefined {
  const row = rowOf(places, from.row)
  if (key === 'Home') return row[0]
  if (key === 'End') return row[row.length - 1]
  if (key !== 'ArrowUp' && key !== 'ArrowDown') return undefined
  const next = rowOf(places, from.row + (key === 'ArrowUp' ? -1 : 1))
  if (next.length) return nearest(next, from.x)
  return key === 'ArrowUp' ? places[0] : places[places.length - 1]
}

export interface Frame {
  x: number
  y: number
  width: number
  height: number
}

/** A little beyond the capitals, so that letters that reach lower are covered as well. */
export const lineRange = ({ y, height }: Pick<Place, 'y' | 'height'>): Pick<Frame, 'y' | 'height'> => ({
  y: y - 0.2 * height,
  height: 1.4 * height,
})

/** The frames of the letters between two places. */
export function framesBetween(text: LaidOut, from: number, to: number): Frame[] {
  let offset = 0
  return text.getTextLayout().flatMap(({ letters }) =>
    letters.flatMap((letter) => {
      const start = offset
      offset += lengthOf(letter)
      const { x, width } = letter
      const isInside = start >= from && start < to && letter.kind !== 'break'
      return isInside ? [{ x, width, ...lineRange(letter) }] : []
    }),
  )
}
