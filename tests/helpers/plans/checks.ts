import type { Point } from '#geometry/base/types.ts'
import type { Story } from '../networks/joints.ts'
import { lengthOf, type Plan, type PlanDimension, type PlanOpening, type PlanWall } from './plan.ts'
import type { Turn } from './steps.ts'

interface Stretch {
  from: Point
  to: Point
  by: Point
}

export interface Change {
  now: Plan
  /** When everybody knew the same last. */
  before: Plan
  /** What was done since. */
  turns: readonly Turn[]
  /** Dimensions and openings that somebody has moved by hand, and those that have lost what they lay on. */
  handled: ReadonlySet<string>
  /** Of the walls. */
  story: Story
}

/** What has to be true of a plan after every change, worked out from its shapes alone. Other disciplines add theirs. */
export interface Check {
  name: string
  faults(change: Change): string[]
}

const SQUARE_METRE = 1e6
const place = ({ x, y }: Point) => `${Math.round(x)},${Math.round(y)}`
const stretch = (a: Point, b: Point, way: Point) => Math.abs((b.x - a.x) * way.x + (b.y - a.y) * way.y)
const lengths = ({ ends, way }: PlanDimension) => ends.slice(1).map((end, i) => stretch(ends[i], end, way))

const rooms: Check = {
  name: 'Areas of rooms',
  faults: ({ now }) =>
    now.rooms.flatMap(({ id, title, written }) => {
      const area = now.freeSpace.areaAround(title)
      const beside = [-1, 1].map((by) => now.freeSpace.areaAround({ x: title.x + by, y: title.y + by }))
      // A title in a wall, or at its very face, belongs to no space, or to that around the wall.
      if (area === undefined || beside.some((one) => one !== area)) return []
      const right = area ? (area / SQUARE_METRE).toFixed(2) : undefined
      // Rounding is free between two hundredths.
      const isRight = right && written ? Math.abs(Number(right) - Number(written)) < 0.011 : right === written
      return isRight ? [] : [`${id} at ${place(title)} says ${written ?? 'open'}, and is ${right ?? 'open'}`]
    }),
}

const floors: Check = {
  name: 'Sums of rooms',
  faults: ({ now }) =>
    now.floors.flatMap(({ id, rooms: members, area }) => {
      // Two names in one space are one area.
      const areas = new Map(
        now.rooms
          .filter((room) => members.includes(room.id))
          .map((room) => [now.freeSpace.spaceAround(room.title), room.area]),
      )
      // A title in a wall says of no space that it is that one.
      if (areas.has(undefined)) return []
      const sum = [...areas.values()].reduce((all, area) => all + area, 0)
      return Math.abs(sum - area) < 1 ? [] : [`${id} says ${area}, and its rooms are ${sum}`]
    }),
}

const figures: Check = {
  name: 'Figures of dimensions',
  faults: ({ now }) =>
    now.dimensions.flatMap((dimension) => {
      const { id, figures: written } = dimension
      const right = lengths(dimension).map((length) => length.toFixed(0))
      return written.join() === right.join() ? [] : [`${id} says ${written}, and is ${right}`]
    }),
}

const ends: Check = {
  name: 'Ends of dimensions',
  faults: ({ now, before, handled, turns }) => {
    // What measures nothing is pulled along by a window.
    const pulls = turns.flatMap((turn) => (turn.act === 'stretch' ? turn.by : []))
    return now.dimensions.flatMap((dimension) => {
      const former = before.dimensions.find(({ id }) => id === dimension.id)
      if (!former || handled.has(dimension.id)) return []
      const isSame = lengths(former).join() === lengths(dimension).join()
      return dimension.ends.flatMap((end, i) => {
        if (now.holders(dimension, i).length) return []
        // It measures the same as before, which has gone far along the line across.
        const own = former.ends.flatMap((_, k) => before.holders(former, k, 10))
        // Or did so before already.
        if (former.ends[i] && !before.holders(former, i).length)
          own.push(...before.holders(former, i, Number.POSITIVE_INFINITY))
        if (now.holders(dimension, i, Number.POSITIVE_INFINITY).some((id) => own.includes(id))) return []
        // It was divided between two looks, and the part with this end is gone.
        const isErased = turns.length > 1 && turns.some(({ act }) => act === 'erase')
        if (isErased && former.ends.some((old) => lengthOf({ x: old.x - end.x, y: old.y - end.y }) < 1)) return []
        // What it measured is gone, or it measured nothing there before.
        const isFree = former.ends.some((old, k) => {
          const isThere = [{ x: 0, y: 0 }, ...pulls].some(
            ({ x, y }) => lengthOf({ x: old.x + x - end.x, y: old.y + y - end.y }) < 1,
          )
          if (!isSame && !isThere) return false
          // Something farther away in the same line is there by chance.
          const known = before.holders(former, k, 10)
          return (!isSame || k === i) && !known.some((id) => now.has(id))
        })
        return isFree ? [] : [`${dimension.id} ends at ${place(end)}, where nothing is (${lengths(dimension)})`]
      })
    })
  },
}

const byHand = new Set(['stretch', 'undo', 'redo'])

const alone: Check = {
  name: 'Dimensions of nothing',
  faults: ({ now, before, handled, turns }) => {
    if (turns.some(({ act }) => byHand.has(act))) return []
    return now.dimensions.flatMap((dimension) => {
      const former = before.dimensions.find(({ id }) => id === dimension.id)
      if (!former || handled.has(dimension.id)) return []
      if (former.ends.some((_, i) => before.holders(former, i).length)) return []
      const [was, is] = [former, dimension].map((one) => lengths(one).map(Math.round).join())
      return was === is ? [] : [`${dimension.id} measures nothing, and says ${is} for ${was}`]
    })
  },
}

/** Whether a point lies in a wall, which may have to run in a given direction. */
const isWithin = ({ start, end, left, right }: PlanWall, at: Point, way?: Point): boolean => {
  const length = lengthOf({ x: end.x - start.x, y: end.y - start.y })
  const along = { x: (end.x - start.x) / length, y: (end.y - start.y) / length }
  const from = { x: at.x - start.x, y: at.y - start.y }
  const [ahead, aside] = [from.x * along.x + from.y * along.y, from.y * along.x - from.x * along.y]
  const isParallel = !way || Math.abs(way.x * along.y - way.y * along.x) < 1e-3
  return isParallel && ahead > -1 && ahead < length + 1 && aside < left + 1 && aside > -right - 1
}

const isInLine = ({ start, end }: PlanWall, at: Point): boolean => {
  const [x, y] = [end.x - start.x, end.y - start.y]
  return Math.abs((at.x - start.x) * y - (at.y - start.y) * x) < lengthOf({ x, y })
}

/** Where a window has taken a point. */
const taken = ({ x, y }: Point, { from, to, by }: Stretch): Point =>
  x > from.x && x < to.x && y > from.y && y < to.y ? { x: x + by.x, y: y + by.y } : { x, y }

const pulled: Check = {
  name: 'Stretched dimensions',
  faults: ({ now, before, turns }) => {
    const [turn, more] = turns
    if (turn?.act !== 'stretch' || more) return []
    return before.dimensions.flatMap((former) => {
      const { id, way, ends } = former
      const dimension = now.dimensions.find((one) => one.id === id)
      // What is measured takes its ends along.
      if (!dimension || ends.some((_, i) => before.holders(former, i).length)) return []
      const right = ends.map((end) => taken(end, turn))
      const isInOrder = right.every(
        (end, i) => !i || (end.x - right[i - 1].x) * way.x + (end.y - right[i - 1].y) * way.y > 1,
      )
      const [told, meant] = [lengths(dimension), lengths({ ...former, ends: right })].map((one) =>
        one.map(Math.round).join(),
      )
      return !isInOrder || told === meant ? [] : [`${id} says ${told}, and was pulled to ${meant}`]
    })
  },
}

const stretched: Check = {
  name: 'Stretched walls',
  faults: ({ now, before, turns }) => {
    const [turn, more] = turns
    if (turn?.act !== 'stretch' || more) return []
    return before.walls.flatMap(({ id, start, end }) => {
      const [a, b] = [taken(start, turn), taken(end, turn)]
      const length = lengthOf({ x: b.x - a.x, y: b.y - a.y })
      // Gaps are as small as the stretch.
      const count = length > 1 ? Math.ceil(length / 50) : 0
      const places = Array.from({ length: count + 1 }, (_, i) => ({
        x: a.x + ((b.x - a.x) * i) / (count || 1),
        y: a.y + ((b.y - a.y) * i) / (count || 1),
      }))
      const lost = count ? places.find((point) => !now.walls.some((wall) => isWithin(wall, point))) : undefined
      return lost ? [`${id} should reach ${place(lost)}`] : []
    })
  },
}

const reachOf = ({ start, end }: PlanWall) => lengthOf({ x: end.x - start.x, y: end.y - start.y })

const hostsOf = (plan: Plan, { at, way }: PlanOpening) => plan.walls.filter((wall) => isWithin(wall, at, way))

/** Openings whose wall has gone: an undo may leave them alone again. */
export const withoutWall = (plan: Plan): string[] =>
  plan.openings.flatMap((opening) => (hostsOf(plan, opening).length ? [] : opening.id))

const hosts: Check = {
  name: 'Openings in walls',
  faults: ({ now, before, handled, turns }) => {
    // Who pushes a house together may push an opening past the end of its wall.
    if (turns.some((turn) => turn.act === 'stretch' && turn.by.x + turn.by.y < 0)) return []
    return now.openings.flatMap((opening) => {
      if (handled.has(opening.id) || hostsOf(now, opening).length) return []
      const former = before.openings.find(({ id }) => id === opening.id)
      const known = former ? hostsOf(before, former) : []
      // Of a wall that was erased in part, what is left may be too short for it.
      const isLong = (wall: PlanWall) => reachOf(wall) > opening.width
      const left = now.walls.filter((wall) => known.some(({ id }) => id === wall.id) && isLong(wall))
      // Its part of the wall is gone: that was divided between two looks, or has become shorter.
      const isErased = turns.length > 1 && turns.some(({ act }) => act === 'erase')
      const isCut = left.every((wall) => known.some((one) => one.id === wall.id && reachOf(wall) < reachOf(one) - 1))
      if (!left.length || ((isErased || isCut) && left.every((wall) => isInLine(wall, opening.at)))) return []
      return [`${opening.id} at ${place(opening.at)} has left its wall`]
    })
  },
}

const reach: Check = {
  name: 'Found where it lies',
  faults: ({ now }) => now.lost.map((id) => `${id} isn't found where it lies`),
}

const joints: Check = {
  name: 'Loose ends',
  faults: ({ story }) => story.looseEnds(),
}

const doubled: Check = {
  name: 'Walls on each other',
  faults: ({ story }) => story.doubled(),
}

export const checks: readonly Check[] = [
  joints,
  doubled,
  reach,
  rooms,
  floors,
  figures,
  ends,
  alone,
  pulled,
  stretched,
  hosts,
]
