import { clearStretch, freeStretches, hasRoom, lengthAlong, type Stretch } from '../../objects/wall/freeStretch.ts'
import type { Wall } from '../../objects/wall/wallProps.ts'
import { InsertMode } from '../../shared/openingKinds.ts'
import type { InsertModeName } from './openingSettings.ts'

/** Where openings go in their wall, as lengths along its centre line. */

type Span = Pick<Stretch, 'from' | 'to'>

/** From the end of the stretch that is nearer to the pointer; half way the last one counts. */
export function besideEnd({ from, to }: Span, at: number, distance: number, width: number): number {
  return at - from < to - at ? from + distance + width / 2 : to - distance - width / 2
}
/** From the nearer axis; half way it is the first one, except in round walls. */
export function besideAxis(span: Span, at: number, distance: number, width: number, isRound = false): number {
  const isHalfWay = Math.abs(at - span.from - (span.to - at)) < 1e-9
  return besideEnd(span, isHalfWay && !isRound ? span.from : at, distance, width)
}

/** Each in the middle of its cell. */
export const inCells = ({ from, to }: Span, count: number): number[] =>
  Array.from({ length: count }, (_, i) => from + ((to - from) / count) * (i + 0.5))

/** With equal gaps between them and beside them. */
export function withGaps({ from, to }: Span, count: number, width: number): number[] {
  const gap = (to - from - width * count) / (count + 1)
  return Array.from({ length: count }, (_, i) => from + (gap + width) * i + gap + width / 2)
}

export const mostIn = ({ from, to }: Span, width: number): number => Math.floor((to - from) / width + 1e-6)

/** Between the axes on both sides of a place; the wall's own ends stand for those that are missing. */
export function betweenAxes(crossings: readonly number[], ends: Span, at: number): Span {
  const before = crossings.filter((crossing) => crossing <= at)
  const behind = crossings.filter((crossing) => crossing > at)
  return {
    from: Math.max(...(before.length ? before : [ends.from])),
    to: Math.min(...(behind.length ? behind : [ends.to])),
  }
}

export interface Wanted {
  mode: InsertModeName
  /** Of the pointer. */
  at: number
  width: number
  distance: number
  count: number
  /** Where axes cross the wall. */
  crossings: readonly number[]
  /** In place of the nearest axes. */
  between?: Span
}
export interface Places {
  middles: number[]
  width: number
  /** Why nothing goes there, as a message. */
  refused?: { id: string; values?: Record<string, string | number> }
  /** How many of those that are wanted go there. */
  most?: number
}

const refuse = (id: string, width: number, values?: Record<string, string | number>): Places => ({
  ...{ middles: [], width, refused: { id, values } },
})

/** Which places the openings take, and why they can't. */
export function placesIn(wall: Wall, wanted: Wanted): Places {
  const { mode, at, width, distance, count } = wanted
  const free = freeStretches(wall)
  const around = free.find(({ from, to }) => at >= from - 1e-6 && at <= to + 1e-6)
  const { axis } = clearStretch(wall)
  const isRound = wall.wallType === 'arc'
  const axes = () =>
    wanted.between ??
    betweenAxes(wanted.crossings, { from: lengthAlong(axis, wall.start()), to: lengthAlong(axis, wall.end()) }, at)
  const single = (middle: number): Places => {
    const isFree = free.some((stretch) => hasRoom(stretch, middle, width))
    return { middles: [middle], width, ...(!isFree && { refused: { id: 'arch.opening.noRoom', values: { width } } }) }
  }
  const several = (span: Span, places: (count: number) => number[]): Places => {
    const wanted = Math.min(count, mostIn(span, width))
    if (wanted < 1)
      return refuse('arch.opening.tooShort', width, { width, free: Math.max(0, Math.round(span.to - span.from)) })
    // Axes lie within the walls that cross here, which take their part of the outer cells.
    for (let most = wanted; most > 0; most--) {
      const middles = places(most)
      if (middles.every((middle) => free.some((stretch) => hasRoom(stretch, middle, width))))
        return { middles, width, most }
    }
    return { middles: places(wanted), width, refused: { id: 'arch.opening.taken' } }
  }

  if (mode === InsertMode.AxisInsert) return single(besideAxis(axes(), at, distance, width, isRound))
  if (mode === InsertMode.AxisEquallyInsert) return several(axes(), (n) => inCells(axes(), n))
  if (mode === InsertMode.FullInsert && isRound) return refuse('arch.opening.fullNeedsLine', width)
  const needsStretch = mode !== InsertMode.FreeInsert
  if (needsStretch && !around) return refuse('arch.opening.taken', width)
  if (mode === InsertMode.StackWidthInsert && around) return single(besideEnd(around, at, distance, width))
  if (mode === InsertMode.WallEquallyInsert && around) return several(around, (n) => withGaps(around, n, width))
  if (mode === InsertMode.FullInsert && around)
    return { middles: [(around.from + around.to) / 2], width: around.to - around.from }
  return single(at)
}
