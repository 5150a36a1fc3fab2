/*
 * Tells from plain data about pipes, valves and risers where a drawing breaks the rules for them.
 * A check gets the state now and, if it needs them, the state before and the step between, and
 * returns one sentence for each fault, so an empty list means that there is none. Those for gaps,
 * joints and ends all rely on heightAt for the height at a point.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import type { Check } from './discipline.ts'
import { beside, endsAt, isOn, meeting, NEAR, near, place, shared, type Straight } from './shapes.ts'

/** One straight piece of a pipe. */
export interface Pipe extends Straight {
  system: string
  /** Metres, at its start and at its end. */
  heights: readonly [number, number]
  rank: number
  /** What one sees of it. */
  shown: Pick<Straight, 'start' | 'end'>[]
  /** In whose line something is written. */
  label?: unknown
}
export interface Pipes {
  pipes: Pipe[]
  valves: { id: string; at: Point; pipe?: string }[]
  /** Where pipes go up or down. */
  risers?: { at: Point; system?: string; span?: readonly [number, number] }[]
}

/**
 * Each part drawn from a list of items gives one piece, from the start of its first item to the
 * end of its last; parts without items are left out. A gap is where no piece lies.
 */
export const shownOf = (entity: DbEntity): Pipe['shown'] =>
  (entity as DbEntity & { entities(): DbEntity[] }).entities().flatMap(({ attrs: { dataArray } }) => {
    const items: PolylineItem[] = dataArray ?? []
    return items.length ? [{ start: items[0].startPoint, end: items[items.length - 1].endPoint }] : []
  })

export const heightAt = (pipe: Pick<Pipe, 'start' | 'end' | 'heights'>, point: Point): number => {
  const { ahead, length } = beside(pipe, point)
  // Held to the ends: with heights 3 and 5 and a length of 1000, it gives 3.5 at 250, and 3 at any
  // point before the start.
  return pipe.heights[0] + ((pipe.heights[1] - pipe.heights[0]) * Math.min(length, Math.max(0, ahead))) / length
}

/** Metres. Pipes whose heights differ less are at one height: their ranks say which passes over. */
const TOGETHER = 0.03

const valves: Check<Pipes> = {
  name: 'Valves on pipes',
  faults: ({ now, handled }) =>
    now.valves.flatMap(({ id, at, pipe: name }) => {
      if (handled.has(id)) return []
      const pipe = now.pipes.find((one) => one.id === name)
      return pipe && isOn(pipe, at) ? [] : [`${id} at ${place(at)} lies on no pipe`]
    }),
}

const gaps: Check<Pipes> = {
  name: 'Gaps at crossings',
  faults: ({ now: { pipes, valves: all, risers = [] } }) => {
    const isSeen = (pipe: Pipe, point: Point) => pipe.shown.some((piece) => isOn(piece, point, 0.1))
    const crossings = pipes.flatMap((a, i) =>
      pipes.slice(i + 1).flatMap((b) => {
        const point = meeting(a, b)
        return point && ![a, b].some((pipe) => endsAt(pipe, point, 0.01)) ? [{ a, b, point }] : []
      }),
    )
    return crossings.flatMap(({ a, b, point }) => {
      const higher = heightAt(a, point) - heightAt(b, point)
      // Within TOGETHER the ranks decide, and equal ranks leave it to the height. At 3.00 and 3.02
      // with ranks 2 and 1 the first passes over, though it is lower. At 0 no gap is asked for.
      const by = (Math.abs(higher) < TOGETHER && a.rank - b.rank) || (Math.abs(higher) < 1e-6 ? 0 : higher)
      const [over, under] = by > 0 ? [a, b] : [b, a]
      const isAlone = !crossings.some((other) => other.point !== point && near(other.point, point, 500))
      const isFree = isAlone && ![...all, ...risers].some(({ at }) => near(at, point, 500)) && !over.label
      if (by && isSeen(under, point)) return [`${under.id} has no gap at ${place(point)} below ${over.id}`]
      return isFree && !isSeen(over, point) ? [`${over.id} has a gap at ${place(point)} above ${under.id}`] : []
    })
  },
}

export const isLevel = (a: Pipe, b: Pipe, point: Point) => Math.abs(heightAt(a, point) - heightAt(b, point)) < 1e-5

const joints: Check<Pipes> = {
  name: 'Joints',
  faults: ({ now: { pipes } }) =>
    pipes.flatMap((a, i) =>
      pipes.slice(i + 1).flatMap((b) => {
        if (a.system !== b.system) return []
        const point = meeting(a, b)
        if (point && isLevel(a, b, point)) {
          const areEnds = [a, b].map((pipe) => endsAt(pipe, point))
          // Of different ranks, two pipes may cross undivided as long as neither ends there. If
          // just one ends there, the other has to be divided; if both end there, all is well.
          const isNet = a.rank === b.rank || areEnds.includes(true)
          if (isNet && areEnds.includes(false)) return [`${a.id} and ${b.id} meet at ${place(point)} undivided`]
        }
        const ends = [a.start, a.end, b.start, b.end].filter((end) => isOn(a, end) && isOn(b, end))
        const isDoubled = !point && shared(a, b) > 2 * NEAR && ends.every((end) => isLevel(a, b, end))
        return isDoubled ? [`${a.id} and ${b.id} lie on each other`] : []
      }),
    ),
}

/** After which one pipe may lie elsewhere. */
const alone: ReadonlySet<string> = new Set(['pipe', 'move', 'copy', 'drag'])

/** Whoever puts the end of a pipe on another one of its system means them to be one net. */
const nets: Check<Pipes> = {
  name: 'Pipes that end on others',
  faults: ({ now: { pipes, risers = [] }, before, step }) =>
    (alone.has(step?.act ?? '') ? pipes : []).flatMap((a) =>
      [a.start, a.end].flatMap((end) => {
        // Only ends that are new since the step count, not those where some pipe had ended
        // already.
        if (before.pipes.some((one) => endsAt(one, end))) return []
        const others = pipes.filter((b) => b !== a && b.system === a.system && isOn(b, end))
        // Along each other, with another slope, they can meet only once.
        const isNet = others.some((b) =>
          [end, b.start, b.end].some(
            (point) => isOn(a, point) && Math.abs(heightAt(a, point) - heightAt(b, point)) < TOGETHER,
          ),
        )
        const isLed = risers.some(({ at }) => near(at, end))
        return !others.length || isNet || isLed ? [] : [`${a.id} ends on ${others[0].id} at ${place(end)}, unjoined`]
      }),
    ),
}

export const pipeChecks: readonly Check<Pipes>[] = [valves, joints, gaps]
export const netChecks: readonly Check<Pipes>[] = [nets]
