import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, dot, leftNormal, sub } from '#geometry/base/vec.ts'
import { type AxisDimensionProps, type AxisStart, EMPTY_SLOT } from '../../../objects/annotation/axis/axisProps.ts'
import {
  type Bubble,
  bubblesOf,
  leaderDirection,
  movedBy,
  setBubbles,
  type Side,
  sides,
  withBubbles,
} from '../../../objects/annotation/axis/bubbles.ts'
import { fitted, measuring, renamed } from '../../../objects/annotation/axis/numbers.ts'
import { isAttached } from './counting.ts'

/** Changes of a row of axis numbers. What stands at one place at both ends belongs to one axis. */

type Props = AxisDimensionProps

export const numbersOf = (props: Props): string[] => bubblesOf(props, 0).map(({ disc }) => disc.tag)
export const isShown = ({ from }: Bubble): boolean => !from.opacity
export const hasShown = (props: Props): boolean => sides.some((side) => bubblesOf(props, side).some(isShown))

const map = (props: Props, change: (side: Side, bubbles: Bubble[]) => Bubble[]): Props =>
  sides.reduce((next, side) => {
    const bubbles = bubblesOf(props, side)
    return bubbles.length ? setBubbles(next, side, change(side, bubbles)) : next
  }, props)

/** The main axis that an attached one is counted from, and how many places away it is. */
function additionAt(numbers: readonly string[], place: number): AxisStart['additionIndex'] {
  if (!isAttached(numbers[place])) return undefined
  const before = numbers.slice(0, place).findLastIndex((number) => !isAttached(number))
  const main = before < 0 ? numbers.findIndex((number) => !isAttached(number)) : before
  return main < 0 ? undefined : [main, place - main]
}

export function withNumbers(props: Props, numbers: readonly string[], drawing: DbDrawing): Props {
  const measure = measuring(drawing)
  return map(props, (_side, bubbles) =>
    bubbles.map((bubble, i) => {
      const number = numbers[i] ?? bubble.disc.tag
      const next = number === bubble.disc.tag ? bubble : fitted(renamed(bubble, number), measure)
      const { additionIndex: _old, ...from } = next.from
      const additionIndex = additionAt(numbers, i)
      return { ...next, from: additionIndex ? { ...from, additionIndex } : from }
    }),
  )
}

export const withoutPlaces = (props: Props, isGone: (place: number) => boolean): Props =>
  map(props, (_side, bubbles) => bubbles.filter((_, i) => !isGone(i)))

/** Hidden numbers keep their places. */
export const withShown = (props: Props, side: Side, isMeant: (place: number) => boolean, isOn: boolean): Props =>
  withBubbles(props, side, (bubble, i) =>
    isMeant(i) && isShown(bubble) !== isOn
      ? { ...bubble, from: { ...bubble.from, opacity: isOn ? 0 : EMPTY_SLOT } }
      : bubble,
  )

// ----- a further axis -----

/** Along the row, in the direction in which its places count. */
export function placesAlong(props: Props, side: Side): { way: Point; at: number[] } {
  const bubbles = bubblesOf(props, side)
  const across = leftNormal(leaderDirection(bubbles[0]))
  const [first, last] = [bubbles[0], bubbles[bubbles.length - 1]]
  const isBack = dot(sub(last.from.start, first.from.start), across) < 0
  const way = isBack ? { x: -across.x, y: -across.y } : across
  return { way, at: bubbles.map(({ from }) => dot(sub(from.start, first.from.start), way)) }
}

const SAME_PLACE = 1

/** Where an axis through the point comes in the row. Nothing where one stands already. */
export function placeFor(props: Props, side: Side, point: Point): number | undefined {
  const { way, at } = placesAlong(props, side)
  const own = dot(sub(point, bubblesOf(props, side)[0].from.start), way)
  if (at.some((other) => Math.abs(other - own) < SAME_PLACE)) return undefined
  const place = at.findIndex((other) => other > own)
  return place < 0 ? at.length : place
}

/** Another axis beside a known one, which lends it its look. */
export function withPlace(
  props: Props,
  place: number,
  { beside, offset, isOn }: { beside: number; offset: number; isOn(side: Side): boolean },
): Props {
  const { way } = placesAlong(props, 0)
  return map(props, (side, bubbles) => {
    const model = bubbles[beside]
    // One that stepped aside for its neighbour doesn't lend that.
    const onLeader = { ...model, disc: { ...model.disc, position: model.disc.end } }
    const bubble = movedBy(onLeader, { x: way.x * offset, y: way.y * offset })
    return bubbles.toSpliced(place, 0, { ...bubble, from: { ...bubble.from, opacity: isOn(side) ? 0 : EMPTY_SLOT } })
  })
}

// ----- further rows -----

/** The same numbers again, farther out by so many bubbles, which touch each other. */
export function rowBeyond(
  props: Props,
  chosen: readonly [ReadonlySet<number>, ReadonlySet<number>],
  step: number,
): Props {
  const diameter = 2 * props.radius * props.drawingRatio
  const places = [...new Set([...chosen[0], ...chosen[1]])].toSorted((a, b) => a - b)
  return map(props, (side, bubbles) =>
    places.flatMap((place) => {
      const bubble = bubbles[place]
      if (!bubble) return []
      const way = leaderDirection(bubble)
      const { disc, number } = movedBy(bubble, { x: way.x * diameter * step, y: way.y * diameter * step })
      const { additionIndex, on } = bubble.from
      const start = along(disc.end, way, -diameter / 2)
      const opacity = chosen[side].has(place) ? 0 : EMPTY_SLOT
      const known = { ...(additionIndex && { additionIndex }), ...(on && { on }) }
      return { from: { indexName: 0, start, opacity, ...known }, disc, number }
    }),
  )
}

/** Whether a bubble of one row covers one of the other. */
export function isOnTop(a: Props, b: Props): boolean {
  const radius = a.radius * a.drawingRatio
  const centres = (props: Props) =>
    sides.flatMap((side) => bubblesOf(props, side).filter(isShown)).map(({ disc }) => disc.position)
  const others = centres(b)
  return centres(a).some((centre) => others.some((other) => distance(centre, other) < radius))
}
