import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, distinct, samePoint } from '#geometry/base/vec.ts'
import {
  type Axis,
  between,
  directionOf,
  type End,
  endPoint,
  goesOn,
  leaving,
  otherEnd,
  positionOn,
  SAME_WAY,
  travelAt,
} from './axis.ts'
import { leftOf, sharedSpan } from './doubled.ts'
import { type JoinedLine, JOINT, NearbyLines, type Spoke } from './nearby.ts'

/** What the pass has to know of walls, pipes or others that meet at their ends. */
export interface JointKind<L extends JoinedLine> {
  matches(object: unknown): object is L
  /** As the drawing had it before this step. */
  formerAxis(line: L): Axis | undefined
  /** Whether the step changed anything that its neighbours see. */
  isReshaped(line: L): boolean
  /** How far beside its axis a line reaches. */
  reach(line: L): number
  /** Where an end belongs that stands within another line. */
  settledEnd(line: L, end: End, other: L): Point | undefined
  setAxis(line: L, axis: Axis): void
  /** Whether one line could stand for two that run on in each other. */
  isAlike(kept: Spoke<L>, gone: Spoke<L>): boolean
  /** The first takes over what belonged to the second. */
  merge(kept: L, gone: L): void
  /** Whether the two are one where they lie on each other. Without it they stay as they are. */
  isOne?(line: L, other: L): boolean
  /** The line for the given stretches of it alone, which the first of them still is. */
  keepOnly?(line: L, pieces: readonly Axis[]): L[]
  /** Both end in another point of their curve from now on, since what parts them was moved along; else they become one. */
  shift?(kept: Spoke<L>, gone: Spoke<L>, point: Point): void
  /** New lines for the given stretches of one, which the first of them still is. */
  split(line: L, rest: Axis[]): L[]
  /** Notes the neighbours at an end, counter-clockwise and clockwise; none when it is free. */
  link(line: L, end: End, next: L | undefined, previous: L | undefined): void
  /** Whether lines belong together where they meet; without it all do. Others pass each other by. */
  meets?(line: L, other: L, point: Point): boolean
  /** What else divides lines, such as a pillar in a wall. */
  dividers?: Dividers<L>
}

export interface Dividers<L extends JoinedLine> {
  /** Where one has gone. */
  readonly left: readonly Place[]
  cuts(lines: NearbyLines<L>): [line: L, point: Point][]
  isBetween(spokes: readonly Spoke<L>[], joint: Point): boolean
}

export interface Joined<L extends JoinedLine> {
  /** All lines whose joints were seen, new ones among them. */
  joined: Set<L>
  lines: NearbyLines<L>
}

/** At so many lines nobody can tell what a cut would mean. */
const CROWD = 10

export interface Place {
  point: Point
  parentId?: string
}

/**
 * Makes the joints true again after a step, before it is committed: lines that end on another one or cross it divide it,
 * those that were divided by one that left become whole, and each knows its neighbours. Only what is near the changes is
 * looked at.
 */
export function joinLines<L extends JoinedLine>(changes: PendingChanges, kind: JointKind<L>): Joined<L> {
  const linesOf = (items: ReadonlyMap<string, unknown>): L[] => [...items.values()].filter(kind.matches)
  const created = new Set(linesOf(changes.createItems))
  const changed = linesOf(changes.updateItems).filter((line) => !line.isDestroyed() && kind.isReshaped(line))
  const destroyed = linesOf(changes.destroyItems)
  const joined = new Set<L>()
  const lines = new NearbyLines(changes, kind.matches)
  const { dividers } = kind
  const left: Place[] = [...(dividers?.left ?? [])]
  const moving = [...created, ...changed].filter((line) => !line.isDestroyed())
  for (const line of moving) lines.put(line)
  const joints: Place[] = []
  const note = (line: L, axis = line.axis) => {
    for (const point of [axis.start, axis.end]) joints.push({ point, parentId: line.parentId })
  }

  for (const line of [...changed, ...destroyed]) {
    const former = kind.formerAxis(line)
    if (!former) continue
    note(line, former)
    for (const point of [former.start, former.end])
      if (line.isDestroyed() || !endsIn(line.axis, point)) left.push({ point, parentId: line.parentId })
  }
  for (const [line, others] of doubled()) strip(line, others)
  const parting = kind.shift ? (dividers?.cuts(lines) ?? []) : []
  for (const place of left) for (const whole of heal(place)) note(whole)

  const pairs = moving.flatMap((line) => {
    if (line.isDestroyed()) return []
    const box = expandBbox(line.axis.getBbox(), kind.reach(line) + JOINT)
    return lines.search(box, line.parentId).flatMap((other) => (other === line ? [] : [[line, other] as const]))
  })
  for (const [line, other] of pairs) {
    settle(line, other)
    settle(other, line)
  }
  const cuts = new Map<L, Point[]>()
  for (const pair of pairs)
    for (const point of crossings(pair[0].axis, pair[1].axis))
      for (const line of meets(...pair, point) ? pair : [])
        if (!endsIn(line.axis, point)) cuts.set(line, [...(cuts.get(line) ?? []), point])
  for (const [line, point] of dividers?.cuts(lines) ?? [])
    if (!endsIn(line.axis, point)) cuts.set(line, [...(cuts.get(line) ?? []), point])
  for (const [line, points] of cuts) cut(line, points)
  for (const line of moving) if (!line.isDestroyed()) note(line)

  for (const { point, parentId } of onceEach(joints)) ring(point, parentId)
  return { joined, lines }

  function meets(line: L, other: L, point: Point): boolean {
    return kind.meets?.(line, other, point) ?? true
  }

  /** Those that lie on others with which they are one there: what was put there, then the longer one. */
  function doubled(): Map<L, L[]> {
    const found = new Map<L, L[]>()
    if (!kind.isOne) return found
    const placed = new Set(moving.filter((line) => isPlaced(line)))
    const gives = (line: L, other: L): boolean => {
      if (placed.has(line) !== placed.has(other)) return placed.has(line)
      const longer = line.axis.getLength() - other.axis.getLength()
      return Math.abs(longer) > JOINT ? longer > 0 : moving.indexOf(line) > moving.indexOf(other)
    }
    for (const line of moving)
      for (const other of lines.search(expandBbox(line.axis.getBbox(), JOINT), line.parentId)) {
        if (other === line || !sharedSpan(line.axis, other.axis) || !kind.isOne(line, other)) continue
        const [gone, kept] = gives(line, other) ? [line, other] : [other, line]
        found.set(gone, [...(found.get(gone) ?? []), kept])
      }
    return found
  }
  function isPlaced(line: L): boolean {
    const former = created.has(line) ? undefined : kind.formerAxis(line)
    return !former || !samePoint(former.start, line.axis.start) || !samePoint(former.end, line.axis.end)
  }
  function strip(line: L, others: readonly L[]): void {
    const pieces = leftOf(
      line.axis,
      others.map(({ axis }) => axis),
    )
    if (!pieces.length) {
      note(line)
      changes.destroyEntity(line)
      return
    }
    for (const piece of kind.keepOnly?.(line, pieces) ?? []) {
      lines.put(piece)
      note(piece)
      // What is left at the end of a run may go on from it.
      for (const point of [piece.axis.start, piece.axis.end]) left.push({ point, parentId: piece.parentId })
      if (!moving.includes(piece)) moving.push(piece)
    }
  }

  /** Those that belong together are one joint, whatever else ends at the place. */
  function heal({ point, parentId }: Place): L[] {
    const joints: Spoke<L>[][] = []
    for (const spoke of lines.at(point, parentId)) {
      const own = joints.find(([{ line }]) => meets(line, spoke.line, point))
      if (own) own.push(spoke)
      else joints.push([spoke])
    }
    return joints.flatMap((spokes) => healed(spokes, point) ?? [])
  }

  /** Two stretches of one line that a third one had divided. */
  function healed(spokes: Spoke<L>[], point: Point): L | undefined {
    if (spokes.length !== 2 || spokes.some(({ line }) => created.has(line))) return undefined
    const [kept, gone] = spokes[0].end === 'end' ? spokes : spokes.toReversed()
    if (kept.line === gone.line || !goesOn(kept.line.axis, kept.end, gone.line.axis, gone.end)) return undefined
    if (!kind.isAlike(kept, gone) || kind.dividers?.isBetween(spokes, point)) return undefined
    const { axis } = kept.line
    const far = endPoint(gone.line.axis, otherEnd(gone.end))
    if (samePoint(far, endPoint(axis, otherEnd(kept.end)), JOINT)) return undefined
    const whole = kept.end === 'end' ? between(axis, axis.start, far) : between(axis, far, axis.end)
    const before = kept.line.attrs
    kind.setAxis(kept.line, whole)
    kind.merge(kept.line, gone.line)
    const next = kind.shift && nextJoint(kept.line, gone.line, point)
    if (next) {
      kept.line.replaceAttrs(before)
      kind.shift?.(kept, gone, next)
      for (const { line } of [kept, gone]) lines.put(line)
      note(gone.line)
      return kept.line
    }
    changes.destroyEntity(gone.line)
    lines.put(kept.line)
    // What the other one has come to in this step, this one meets now.
    if (moving.includes(gone.line) && !moving.includes(kept.line)) moving.push(kept.line)
    return kept.line
  }

  /** Where two that have become one would be parted again by what this step has moved. */
  function nextJoint(whole: L, gone: L, from: Point): Point | undefined {
    const pair = [whole, gone]
    const others = lines.search(expandBbox(whole.axis.getBbox(), JOINT), whole.parentId)
    const found = [
      ...parting.flatMap(([line, point]) => (pair.includes(line) ? [point] : [])),
      ...others
        .filter((other) => moving.includes(other) && !pair.includes(other))
        .flatMap((other) => crossings(whole.axis, other.axis).filter((point) => meets(whole, other, point))),
    ].filter((point) => !endsIn(whole.axis, point))
    return found.sort((a, b) => distance(a, from) - distance(b, from))[0]
  }

  /** An end that already meets another stays where it is. */
  function settle(line: L, other: L): void {
    for (const end of ['start', 'end'] as const) {
      const point = kind.settledEnd(line, end, other)
      if (!point || lines.at(endPoint(line.axis, end), line.parentId).length > 1) continue
      const { axis } = line
      note(line)
      kind.setAxis(line, end === 'start' ? between(axis, point, axis.end) : between(axis, axis.start, point))
      changes.putRight?.(line)
      note(line)
      lines.put(line)
    }
  }

  function cut(line: L, points: Point[]): void {
    const { axis, parentId } = line
    const places = distinct(points, JOINT)
      .filter((point) => linesThrough(point, parentId) < CROWD)
      .sort((a, b) => positionOn(axis, a) - positionOn(axis, b))
    if (!places.length) return
    const stops = [axis.start, ...places, axis.end]
    const [first, ...rest] = stops.slice(1).map((to, i) => between(axis, stops[i], to))
    const others = kind.split(line, rest)
    kind.setAxis(line, first)
    for (const one of [line, ...others]) {
      lines.put(one)
      note(one)
    }
  }

  /** A slanted one may be far from a place in its box. */
  function linesThrough(point: Point, parentId: string | undefined): number {
    return lines.around(point, JOINT, parentId).filter(({ axis }) => axis.getNearest(point).minDist <= JOINT).length
  }

  function ring(joint: Point, parentId: string | undefined): void {
    const spokes = lines.at(joint, parentId).map((spoke) => ({
      ...spoke,
      angle: directionOf(leaving(spoke.line.axis, spoke.end)),
    }))
    spokes.sort((a, b) => a.angle - b.angle)
    for (const spoke of spokes) {
      const { line, end } = spoke
      const own = spokes.filter((other) => other.line === line || meets(line, other.line, joint))
      const near = (step: number) => {
        const other = own.at((own.indexOf(spoke) + step) % own.length)?.line
        return other === line ? undefined : other
      }
      kind.link(line, end, near(1), near(-1))
      joined.add(line)
    }
  }
}

/**
 * Where one crosses the other or ends on it. Ends that were picked, moved or turned stop short of the other one by less
 * than anybody can see.
 */
export function crossings(a: Axis, b: Axis): Point[] {
  const found = a.intersectWith(b)
  for (const [line, other] of [
    [a, b],
    [b, a],
  ])
    for (const end of ['start', 'end'] as const) {
      const point = endPoint(other, end)
      const { snapPos, minDist } = line.getNearest(point)
      const isAcross = Math.abs(cross(travelAt(line, snapPos), leaving(other, end))) > SAME_WAY
      if (minDist <= JOINT && isAcross && !found.some((known) => samePoint(known, point, 1))) found.push(snapPos)
    }
  return found
}

const endsIn = ({ start, end }: Axis, point: Point): boolean =>
  samePoint(start, point, JOINT) || samePoint(end, point, JOINT)

function onceEach(places: readonly Place[]): Place[] {
  const keyOf = ({ point: { x, y }, parentId }: Place) => `${x.toFixed(2)} ${y.toFixed(2)} ${parentId}`
  return [...new Map(places.map((place) => [keyOf(place), place])).values()]
}
