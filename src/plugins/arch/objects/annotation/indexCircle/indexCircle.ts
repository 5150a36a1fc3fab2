import { toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, leftNormal } from '#geometry/base/vec.ts'
import { levelEnd, type Side } from '#plugins/shared/leaders/levelTail.ts'
import { textBesideLine, type TextPlace } from '#plugins/shared/leaders/textPlaces.ts'

/**
 * Marks that refer to a section or detail end in a circle at a level tail: its number stands above that of the sheet
 * that holds it.
 */

/** Relative to the diameter. */
export const NUMBER_HEIGHT = 0.3
const NUMBER_AWAY = 0.2
/** From the circle to texts behind it, relative to their height. */
const TEXT_AWAY = 0.5

export interface Tail {
  turn: Point
  /** In the drawing. */
  length: number
  side: Side
  /** Degrees. */
  layout: number
}

export const tailEnd = ({ turn, length, side, layout }: Tail): Point => levelEnd(turn, length, side, layout)

export interface IndexCircle {
  center: Point
  radius: number
  /** Between the numbers; only when there is a sheet. */
  diameter?: [Point, Point]
  serial: TextPlace
  sheet: TextPlace
}

/** It touches the end of the tail. */
export function indexCircle(tail: Tail, radius: number, hasSheet: boolean): IndexCircle {
  const { side, layout } = tail
  const end = tailEnd(tail)
  const center = levelEnd(end, radius, side, layout)
  const up = leftNormal(unitAt(toRadian(layout)))
  const away = hasSheet ? 2 * radius * NUMBER_AWAY : 0
  const number = (offset: number): TextPlace => ({
    ...{ position: along(center, up, offset), rotate: layout },
    ...{ alignment: 'middle', verticalMode: 2 },
  })
  return {
    center,
    radius,
    ...(hasSheet && { diameter: [end, levelEnd(end, 2 * radius, side, layout)] }),
    serial: number(away),
    sheet: number(-away),
  }
}

export interface TailTexts {
  at: 'start' | 'middle' | 'end'
  /** From the line to the texts, and their height; in the drawing. */
  gap: number
  height: number
  /** Behind the circle, on a line of their own. */
  isBehind: boolean
  radius: number
  /** Of the wider text; only asked for those behind the circle. */
  width: () => number
}

/** The texts above and below the tail, or above and below its extension behind the circle. */
export function tailTexts(
  tail: Tail,
  { at, gap, height, isBehind, radius, width }: TailTexts,
): { places: [TextPlace, TextPlace]; extension?: [Point, Point] } {
  const { layout } = tail
  const both = (from: Point, to: Point, look: { at: TailTexts['at']; gap: number }): [TextPlace, TextPlace] => [
    textBesideLine(from, to, { ...look, layout }),
    textBesideLine(from, to, { ...look, layout, isBelow: true }),
  ]
  if (!isBehind) {
    // Without a tail it is the side that tells where the texts go.
    const to = tail.length > 0 ? tailEnd(tail) : levelEnd(tail.turn, 1, tail.side, tail.layout)
    return { places: both(tail.turn, to, { at, gap }) }
  }
  const beyond = (length: number) => levelEnd(tailEnd(tail), 2 * radius + length, tail.side, tail.layout)
  const away = TEXT_AWAY * height
  const reach = width()
  const places = both(beyond(away), beyond(away + Math.max(reach, 1)), { at: 'start', gap })
  return { places, ...(reach > 0 && { extension: [beyond(0), beyond(2 * away + reach)] }) }
}
