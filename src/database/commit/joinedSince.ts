import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, cross, distance, dot, leftNormal, lerp, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { Change } from './changes.ts'
import type { DbTransaction } from './transaction.ts'

/**
 * Lines that join where they meet, such as walls, when two people have worked at them at once. What one has joined to a
 * line, or put in its place, goes along when the other has moved it without knowing.
 */

/** What a person did to a line. `from` is missing when he drew it, `to` when he erased it. */
export interface DecidedLine {
  object?: DbObject
  typeName: string
  from?: ObjectAttrs
  to?: ObjectAttrs
}

export type Ends = [Point, Point]
interface Moved {
  from: Ends
  to: Ends
}
const NEAR = 1e-2

export const isJoinedLine = (object: DbObject | undefined): object is ParametricEntity =>
  isParametric(object) && object.dependsOnNeighbours === true
export function endsOf(record: ObjectAttrs | undefined): Ends | undefined {
  const { start, end, type } = record?.customedProps ?? {}
  return start && end && type !== 'arc' ? [start, end] : undefined
}
export const withEnds = (record: ObjectAttrs, [start, end]: Ends): ObjectAttrs => ({
  ...record,
  customedProps: { ...record.customedProps, start, end },
})
const isAt = (a: Point, b: Point): boolean => samePoint(a, b, NEAR)

/**
 * Whether a new line is what is left of another one: it has one of its ends, and runs the same way from there. The step
 * itself may have moved that one before.
 */
export function goesOnIn(gone: DbObject, made: DbObject): boolean {
  const to = endsOf(made.attrs)
  if (!to || gone.typeName !== made.typeName || gone.parentId !== made.parentId) return false
  return [gone.originAttrs, gone.attrs].some((record) => {
    const from = endsOf(record)
    return [0, 1].some((i) =>
      [0, 1].some(
        (k) =>
          from && isAt(from[i], to[k]) && dot(unit(sub(from[1 - i], from[i])), unit(sub(to[1 - k], to[k]))) > 1 - 1e-6,
      ),
    )
  })
}

/** How far apart two lines lie, end by end. */
export function linesApart(one: ObjectAttrs, other: ObjectAttrs): number {
  const [a, b] = [endsOf(one), endsOf(other)]
  return a && b ? distance(a[0], b[0]) + distance(a[1], b[1]) : 0
}

export function haveSameEnds(one: ObjectAttrs, other: ObjectAttrs): boolean {
  const [a, b] = [endsOf(one), endsOf(other)]
  return a && b ? a.every((end, i) => isAt(end, b[i])) : a === b
}

/** From where the ends of a line still have to go to `to`: one that is there already has been taken there by others. */
export function endsLeft(present: ObjectAttrs, from: ObjectAttrs, to: ObjectAttrs): Ends | undefined {
  const [now, former, goal] = [present, from, to].map(endsOf)
  if (!now || !former || !goal) return undefined
  const [start, end] = goal.map((one, i) => {
    const [way, gone] = [sub(one, former[i]), sub(now[i], former[i])]
    const length = distance(one, former[i])
    // They may have taken it farther in another direction.
    return length > NEAR && Math.abs(dot(gone, way) / length - length) < NEAR ? one : former[i]
  })
  return [start, end]
}

/** Where on a line a point is, from 0 to 1; nothing beside it. */
export function placeOn([a, b]: Ends, point: Point): number | undefined {
  const length = distance(a, b)
  if (length < NEAR) return undefined
  const at = dot(sub(point, a), sub(b, a)) / length ** 2
  return at * length > -NEAR && (at - 1) * length < NEAR && isAt(lerp(a, b, at), point) ? at : undefined
}

/** How far a point on some lines has to go to stay on all of them. Along a line that is alone there it stays. */
function shiftAt(lines: readonly Moved[], point: Point): Point {
  let first: { normal: Point; way: number } | undefined
  for (const { from, to } of lines) {
    const at = placeOn(from, point)
    if (at === undefined) continue
    const normal = leftNormal(unit(sub(from[1], from[0])))
    const way = dot(lerp(sub(to[0], from[0]), sub(to[1], from[1]), at), normal)
    const turn = first && cross(first.normal, normal)
    if (!first) first = { normal, way }
    else if (turn && Math.abs(turn) > 1e-3)
      return {
        x: (first.way * normal.y - way * first.normal.y) / turn,
        y: (way * first.normal.x - first.way * normal.x) / turn,
      }
  }
  return first ? { x: first.normal.x * first.way, y: first.normal.y * first.way } : { x: 0, y: 0 }
}

const areInLine = (one: Ends, other: Ends): boolean =>
  Math.abs(cross(unit(sub(one[1], one[0])), unit(sub(other[1], other[0])))) < 1e-3

/** What goes on in line with a line that was moved goes along with both ends, where only one of them touches it. */
function goneStraight(from: Ends, to: Ends, moved: readonly Moved[]): Ends {
  const normal = leftNormal(unit(sub(from[1], from[0])))
  const ways = to.map((end, i) => dot(sub(end, from[i]), normal))
  const at = ways.findIndex((way) => Math.abs(way) > NEAR)
  if (at < 0 || Math.abs(ways[1 - at]) > NEAR) return to
  if (!moved.some((one) => areInLine(one.from, from) && placeOn(one.from, from[at]) !== undefined)) return to
  const both = to.map((end, i) =>
    i === at ? end : { ...end, ...add(end, { x: normal.x * ways[at], y: normal.y * ways[at] }) },
  )
  return [both[0], both[1]]
}

/** What two people have pushed together from both sides is gone. */
export function dropPoints(transaction: DbTransaction): void {
  for (const object of [...transaction.updateItems.values(), ...transaction.createItems.values()]) {
    const ends = isJoinedLine(object) ? endsOf(object.attrs) : undefined
    if (ends && isAt(...ends)) transaction.destroyEntity(object)
  }
}

interface Theirs {
  object: DbObject
  before?: Ends
  after: Ends
}

/** How far a line has been moved sideways from where it was. */
function aside(ends: Ends, former: Ends): Point {
  if (!areInLine(former, ends)) return { x: 0, y: 0 }
  const normal = leftNormal(unit(sub(former[1], former[0])))
  const way = dot(sub(ends[0], former[0]), normal)
  return { x: normal.x * way, y: normal.y * way }
}

/** Where the ends of a line would be if it had not been moved sideways. */
function inLineWith(former: Ends | undefined, ends: Ends): Ends {
  const by = former ? aside(ends, former) : { x: 0, y: 0 }
  return [sub(ends[0], by), sub(ends[1], by)]
}

/** What a step has done to the lines around those that the person himself has moved. */
export interface Around {
  /** The names of all lines that it has moved, also of those that only followed. */
  gone: ReadonlySet<string | undefined>
  /** Whether it has left an end of a line where that was. */
  leaves(name: string, end: number): boolean
}

export function takeAlong(
  transaction: DbTransaction,
  decided: readonly DecidedLine[],
  others: readonly Change[],
  { gone, leaves }: Around,
): void {
  const theirs = others.filter(({ object }) => isJoinedLine(object))
  const former = theirs.flatMap(({ before }) => {
    const ends = endsOf(before)
    return ends ? [ends] : []
  })
  const present = theirs.flatMap(({ object, before, after }): Theirs[] => {
    const ends = endsOf(after)
    return ends ? [{ object, before: endsOf(before), after: ends }] : []
  })
  if (!decided.length || (!present.length && !former.length)) return
  const change = (object: DbObject, next: ObjectAttrs) => {
    if (next === object.attrs) return
    object.replaceAttrs(next)
    transaction.updateEntity(object)
  }
  const lines = decided.flatMap((one) => {
    const from = endsOf(one.from)
    return from ? [{ ...one, was: from, goal: endsOf(one.to) }] : []
  })

  // What he joined to a line that they have moved.
  const moved = present.flatMap(({ object, before: from, after: to }) => {
    // What he has moved as well was where he had taken it.
    const own = decided.find((one) => one.object === object)
    const goal = endsOf(own?.to)
    if (goal) return [{ was: endsOf(own?.from) ?? goal, from: goal, to: endsOf(object.attrs) ?? goal }]
    return from ? [{ was: from, from, to }] : []
  })
  for (const { object, from, to } of decided) {
    const ends = endsOf(to)
    if (!ends || !object || object.isDestroyed() || !isJoinedLine(object)) continue
    const was = endsOf(from)
    const isMet = present.some((one) => one.object === object)
    const shiftsWith = (others: typeof moved) =>
      ends.map((end, i) => {
        if (isMet || (was && isAt(was[i], end))) return { x: 0, y: 0 }
        // Whoever moved a line at which it ended already has seen it stay there.
        return shiftAt(was ? others.filter((one) => placeOn(one.was, was[i]) === undefined) : others, end)
      })
    let shifts = shiftsWith(moved)
    // What goes on in line with another one stays when that is moved away from it alone: it would lie aslant.
    if (Math.abs(cross(unit(sub(ends[1], ends[0])), sub(shifts[1], shifts[0]))) > NEAR)
      shifts = shiftsWith(moved.filter((one) => !areInLine(one.from, ends)))
    if (shifts.some(({ x, y }) => x || y)) {
      const [start, end] = (endsOf(object.attrs) as Ends).map((one, i) => ({ ...one, ...add(one, shifts[i]) }))
      change(object, withEnds(object.attrs, [start, end]))
    }
  }

  // What they joined to a line that he has moved, or put in its place.
  const his = lines.flatMap(({ object, was, goal }) => {
    // Where both have moved it, they know it as it was before his change.
    const [from = was, to = goal] = object?.isDestroyed() ? [] : [endsOf(object?.originAttrs), endsOf(object?.attrs)]
    return goal && to ? [{ from, to }] : []
  })
  // As long as he knew it, but where they have taken it since.
  const hisFormer = lines.flatMap(({ object, was, goal }) => {
    const now = endsOf(object?.originAttrs)
    const by = now && !object?.isDestroyed() ? aside(now, was) : { x: 0, y: 0 }
    const there = ([start, end]: Ends): Ends => [add(start, by), add(end, by)]
    return goal ? [{ from: there(was), to: there(goal) }] : []
  })
  const met = new Set([...decided, ...present].map(({ object }) => object))
  /** Lines that end where another one does, and aren't new to him. */
  const knownAt = (point: Point): DbObject[] =>
    transaction
      .searchEntities(countPointsBbox([point]))
      .filter((one) => isJoinedLine(one) && !met.has(one) && endsOf(one.attrs)?.some((end) => isAt(end, point)))
  const hisShift = (point: Point, isOwn: boolean) => {
    const lines = his.some(({ from }) => placeOn(from, point) !== undefined) ? his : hisFormer
    const shift = shiftAt(lines, point)
    const isMoved = shift.x !== 0 || shift.y !== 0
    // Where he has seen a line stay, what else ends there stays too.
    return isMoved && !isOwn && knownAt(point).some(({ selId }) => !gone.has(selId)) ? { x: 0, y: 0 } : shift
  }
  /** An end that he had seen at his line, and that has moved with it since. */
  const hasGoneAlong = ({ object: one, before, after }: Theirs, i: number) =>
    lines.some(({ object, was }) => {
      const [at, present] = [before && placeOn(was, before[i]), endsOf(object?.originAttrs)]
      if (!before || at === undefined || !present || object === one) return false
      return isAt(add(before[i], lerp(sub(present[0], was[0]), sub(present[1], was[1]), at)), after[i])
    })
  /** What follows is left to the passes where all ends that meet there have. */
  const haveGoneAlong = (line: Theirs, i: number) =>
    hasGoneAlong(line, i) &&
    present.every(
      (other) =>
        lines.some(({ object }) => object === other.object) ||
        other.after.every((end, k) => !isAt(end, line.after[i]) || hasGoneAlong(other, k)),
    )
  const wasEnd = (point: Point, other: Point) =>
    former.some(([a, b]) =>
      [
        [a, b],
        [b, a],
      ].some(([end, far]) => isAt(end, point) && dot(unit(sub(far, end)), unit(sub(other, point))) > 1 - 1e-6),
    )
  /** The end of a line that they have divided belongs to another one now. They may have moved the whole of it before. */
  const isHandedOn = (before: Ends, now: Ends, i: number) => {
    const by = aside(now, before)
    const former = before.map((end) => add(end, by)) as Ends
    const [end, other] = [now[i], now[1 - i]]
    // They may have joined another line to it before.
    const joined = lines.filter(({ object }) => !object || object.isDestroyed())
    const wasThere =
      placeOn(former, end) !== undefined || joined.some(({ was }) => placeOn(was, sub(end, by)) !== undefined)
    const isCut = wasThere && !isAt(former[i], end)
    return present.some(({ before, after }) => {
      if (before) return false
      const at = after.findIndex((one) => isAt(one, end))
      const goesOn = at >= 0 && dot(unit(sub(after[1 - at], end)), unit(sub(end, other))) > 1 - 1e-6
      return after.some((one) => isAt(one, former[i])) || (isCut && goesOn)
    })
  }
  /** Or it has taken over that of a line which they have joined to it. */
  const isTakenOver = (point: Point) =>
    lines.some(
      ({ object, goal, was }) => goal && (!object || object.isDestroyed()) && was.some((one) => isAt(one, point)),
    )
  /** The end of a line to which they have joined others is that of the last one, and goes as far as he has taken that. */
  const shiftOfJoined = (before: Ends, grown: Ends, i: number): Point | undefined => {
    const way = unit(sub(before[i], before[1 - i]))
    let [at, apart] = [before[i], distance(before[i], grown[i])]
    let shift: Point | undefined
    for (;;) {
      const [next] = lines.flatMap(({ object, was, goal }) => {
        const near = !object || object.isDestroyed() ? was.findIndex((one) => isAt(one, at)) : -1
        const far = was[1 - near]
        return near >= 0 && dot(unit(sub(far, at)), way) > 1 - 1e-6 ? [{ far, to: goal?.[1 - near] }] : []
      })
      if (!next) return shift
      at = next.far
      if (distance(at, grown[i]) >= apart) continue
      apart = distance(at, grown[i])
      shift = next.to && sub(next.to, at)
    }
  }
  const drawn: { from: Point; to: Point }[] = []
  for (const line of present) {
    const { object, before, after } = line
    if (object.isDestroyed()) continue
    // As long as it is now, where it was: there he knew what it has taken over.
    const grown = inLineWith(before, after)
    const along = lines.filter(
      ({ typeName, was }) =>
        typeName === object.typeName &&
        (grown.every((end) => placeOn(was, end) !== undefined) ||
          was.every((end) => placeOn(grown, end) !== undefined)),
    )
    const isWithin = ({ was }: (typeof lines)[number]) => grown.every((end) => placeOn(was, end) !== undefined)
    // What has come to lie on his line from elsewhere was never a part of it.
    const middle = before && lerp(before[0], before[1], 0.5)
    if (middle && along.some(isWithin) && lines.every(({ was }) => placeOn(was, middle) === undefined)) continue
    // What lies on a line that nobody has divided isn't a part of it either.
    const isDivided = ({ object: one, was }: (typeof lines)[number]) =>
      !endsOf(one?.originAttrs)?.every((end, i) => isAt(end, was[i]))
    const whole = before ? undefined : along.find((one) => isWithin(one) && isDivided(one))
    if (whole && !whole.to) {
      transaction.destroyEntity(object)
      continue
    }
    let next = object.attrs
    // What he made of the whole holds for its parts.
    if (whole?.from && whole.to) next = object.carriedOver(next, whole.from, withEnds(whole.to, whole.was))
    const own = lines.find((one) => one.object === object)
    const isOwn = own !== undefined
    // He may have taken back what he had done to it in between.
    const seen = before && (own?.was ?? before)
    const ends = endsOf(next) as Ends
    const [first, second] = after.map((point, i) => {
      if (before && isAt(before[i], point)) return ends[i]
      const joined = seen && shiftOfJoined(seen, inLineWith(seen, after), i)
      if (joined) return { ...point, ...add(point, joined) }
      const wasThere = before && lines.some(({ was }) => placeOn(was, before[i]) !== undefined)
      if (wasThere && !isOwn && leaves(object.selId, i)) return ends[i]
      if (isOwn && !(before && isHandedOn(before, after, i)) && !isTakenOver(grown[i])) return ends[i]
      for (const { was, goal } of along) {
        const at = was.findIndex((one) => isAt(one, grown[i]))
        if (at >= 0 && goal) return { ...point, ...add(point, sub(goal[at], was[at])) }
      }
      if (wasEnd(point, after[1 - i])) return ends[i]
      if (haveGoneAlong(line, i)) return ends[i]
      const to = { ...point, ...add(point, hisShift(point, isOwn)) }
      if (!isAt(to, point)) drawn.push({ from: point, to })
      return to
    })
    const reached: Ends = before ? [first, second] : goneStraight(ends, [first, second], [...his, ...hisFormer])
    // What has taken over a line that he has moved aside would lie aslant.
    const stays = !isAt(...reached) && !areInLine(ends, reached)
    const [start, end] = stays ? ends : reached
    if (!isAt(start, ends[0]) || !isAt(end, ends[1])) next = withEnds(next, [start, end])
    change(object, next)
  }

  // Passes no longer take along what else ends there, and neither of them has changed.
  for (const { from, to } of drawn)
    for (const object of knownAt(from).filter(({ selId }) => gone.has(selId))) {
      const [start, end] = (endsOf(object.attrs) as Ends).map((one) =>
        isAt(one, from) ? { ...one, x: to.x, y: to.y } : one,
      )
      change(object, withEnds(object.attrs, [start, end]))
    }
}
