import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, cross, dot, leftNormal, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'
import type { PresentNames } from '../following.ts'
import { type AssociationOption, goesWith, holdAcross, holdAside, holdsNew, isHeld, runsAcross } from '../holds.ts'
import { entitiesNamed, nearestFirst } from '../links.ts'
import { type ChainItem, measuredPoints, withTextAfter } from './chain.ts'

/** What the measured points of a chain go with. */

export interface PointTie {
  /** Names of the entities that lie there. The first that is left takes the point along. */
  on: string[]
  /** Chains measure along one line: how far to its left the point of the entity is. */
  away?: number
}

const SAME_PLACE = 1e-3
/** What a chain keeps between points that lie on each other: nobody sees it, and they stay in their order. */
const LEAST_LENGTH = 1e-4

/** One for each measured point. */
export const tiesOf = (items: readonly ChainItem[]): (PointTie | undefined)[] =>
  items.length ? [items[0].startTie, ...items.map(({ endTie }) => endTie)] : []

const tiedItem = (item: ChainItem, startTie?: PointTie, endTie?: PointTie): ChainItem => {
  if (item.startTie === startTie && item.endTie === endTie) return item
  const { startTie: _start, endTie: _end, ...free } = item
  return { ...free, ...(startTie && { startTie }), ...(endTie && { endTie }) }
}
export const withTies = (items: readonly ChainItem[], ties: readonly (PointTie | undefined)[]): ChainItem[] =>
  items.map((item, i) => tiedItem(item, ties[i], ties[i + 1]))

/** After points came or went: those that were there before keep what they go with. */
export function keepTies(items: readonly ChainItem[], ...before: readonly (readonly ChainItem[])[]): ChainItem[] {
  const known = before.flatMap((chain) => measuredPoints(chain).map((point, i) => ({ point, tie: tiesOf(chain)[i] })))
  const tieAt = (point: Point) => known.find(({ point: old, tie }) => tie && samePoint(old, point, SAME_PLACE))?.tie
  return items.map((item) => tiedItem(item, tieAt(item.linePoint1), tieAt(item.linePoint2)))
}

export const tiedNames = (items: readonly ChainItem[]): string[] => tiesOf(items).flatMap((tie) => tie?.on ?? [])

export const wayOf = (items: readonly ChainItem[]): Point =>
  direction(items[0].linePoint1, items[items.length - 1].linePoint2)

/** Where what is measured has the points. */
export function heldPoints(items: readonly ChainItem[]): Point[] {
  const held: Point[] = []
  const points = measuredPoints(items)
  for (const [i, point] of points.entries())
    held.push(i && samePoint(point, points[i - 1], 2 * LEAST_LENGTH) ? held[i - 1] : point)
  return held
}

function linkOf(entity: DbEntity, items: readonly ChainItem[], i: number): AssociationOption | undefined {
  const way = wayOf(items)
  const own = heldPoints(items)[i]
  const { away = 0 } = tiesOf(items)[i] ?? {}
  // A mirror has turned the sides over.
  for (const off of away ? [away, -away] : [0]) {
    const point = along(own, leftNormal(way), off)
    const hold = holdAcross(entity, point, way)
    if (isHeld(hold)) return { associationType: i, ...hold, ...(off && { beside: sub(point, own) }) }
  }
  return undefined
}

/** Also of a chain that somebody has moved away from it. */
function linkAside(entity: DbEntity, items: readonly ChainItem[], i: number): AssociationOption | undefined {
  const known = linkOf(entity, items, i)
  if (known) return known
  const hold = holdAside(entity, heldPoints(items)[i], wayOf(items))
  return isHeld(hold) ? { associationType: i, ...hold } : undefined
}

/** How the points go with an entity, each under its place in the chain. */
export const linksTo = (
  drawing: DbDrawing,
  items: readonly ChainItem[],
  entity: DbEntity,
  former: DbEntity,
): AssociationOption[] =>
  tiesOf(items).flatMap((tie, i) =>
    tie && goesWith(drawing, tie.on, entity) ? (linkAside(former, items, i) ?? []) : [],
  )

/** The ties to what lies where its points are. */
export function heldTies(
  drawing: DbDrawing,
  items: readonly ChainItem[],
  present: PresentNames,
): (PointTie | undefined)[] {
  return tiesOf(items).map((tie, i) => {
    const held = entitiesNamed(drawing, tie?.on.flatMap(present) ?? []).filter((entity) =>
      holdsNew(entity, linkOf(entity, items, i)),
    )
    const on = nearestFirst(held, measuredPoints(items)[i]).map(({ selId }) => selId)
    return tie && on.length ? (on.join() === tie.on.join() ? tie : { ...tie, on }) : undefined
  })
}

export function handedTo(
  items: readonly ChainItem[],
  from: DbEntity,
  to: DbEntity,
  places: readonly number[],
): ChainItem[] {
  const isFrom = (name: string) => name === from.id || (from.hasCid && name === from.cid)
  const ties = tiesOf(items).map((tie, i) =>
    tie && places.includes(i) && tie.on.some(isFrom) ? { ...tie, on: [to.selId, ...tie.on] } : tie,
  )
  return withTies(items, ties)
}

/** How far to its left the chain goes: with its points where all go that way, but for those that slide along a line. */
function sideStep(
  items: readonly ChainItem[],
  places: ReadonlyMap<number, Point>,
  sliding: ReadonlySet<number>,
): number {
  const normal = leftNormal(wayOf(items))
  const steps = measuredPoints(items).flatMap((point, i) =>
    sliding.has(i) ? [] : dot(sub(places.get(i) ?? point, point), normal),
  )
  return steps.length && steps.every((step) => Math.abs(step - steps[0]) <= SAME_PLACE) ? steps[0] : 0
}

/** Less may come from a point that slides along a line. */
const LEAST_TURN = 0.01

/** A mirror leaves the chain on its side. */
export const isTurn = (turn: number): boolean => Math.abs(turn) > LEAST_TURN && Math.abs(turn) < Math.PI - LEAST_TURN

/** By how much a chain has turned as a whole, when all that it measures has. */
export function turnOf(items: readonly ChainItem[], places: ReadonlyMap<number, Point>): number {
  const points = measuredPoints(items)
  const to = points.flatMap((_, i) => places.get(i) ?? [])
  if (to.length < points.length) return 0
  const [was, now] = [points, to].map((row) => sub(row[row.length - 1], row[0]))
  const turn = Math.atan2(cross(was, now), dot(was, now))
  const isWhole = points.every((point, i) =>
    samePoint(to[i], add(to[0], rotateVector(sub(point, points[0]), turn)), SAME_PLACE),
  )
  return isWhole && isTurn(turn) ? turn : 0
}

/**
 * The chain after its points have gone to other places. They stay on its line, and where one has passed another they change
 * their order. `sliding` are the points that may be anywhere on a line across the chain, such as an axis: the chain may go
 * aside without them. Where two of those meet there is a distance of 0 until they part; of others one is left.
 */
export function followed(
  items: readonly ChainItem[],
  places: ReadonlyMap<number, Point>,
  sliding: ReadonlySet<number> = new Set(),
): ChainItem[] {
  const way = wayOf(items)
  const points = heldPoints(items)
  const step = sideStep(items, places, sliding)
  const ties = tiesOf(items).map((tie, i) =>
    tie && step && sliding.has(i) ? { ...tie, away: (tie.away ?? 0) - step } : tie,
  )
  const moved = points.map((point, i) => {
    const to = places.get(i)
    const onLine = to ? along(point, way, dot(sub(to, point), way)) : point
    return { i, point: step ? along(onLine, leftNormal(way), step) : onLine }
  })
  const at = ({ point }: { point: Point }) => dot(sub(point, points[0]), way)
  const isApart = (a: (typeof moved)[number], b: (typeof moved)[number]) => Math.abs(at(a) - at(b)) > SAME_PLACE
  const sorted: typeof moved = []
  for (const one of moved.toSorted((a, b) => (isApart(a, b) ? at(a) - at(b) : a.i - b.i))) {
    const last = sorted.at(-1)
    if (!last || isApart(one, last) || (sliding.has(last.i) && sliding.has(one.i))) sorted.push(one)
    // Where a corner comes to lie on an axis, the chain goes on with the corner.
    else if (sliding.has(last.i)) sorted[sorted.length - 1] = one
  }
  const row = sorted.length > 1 ? sorted : [moved[0], moved[moved.length - 1]]
  const stops = row.map(({ point }) => point)
  for (const [k, one] of row.entries())
    if (k && !isApart(one, row[k - 1])) stops[k] = along(stops[k - 1], way, LEAST_LENGTH)
  if (row.length === moved.length && row.every(({ i }, k) => i === k))
    return withTies(items, ties).map((item, i) => {
      const [linePoint1, linePoint2] = [stops[i], stops[i + 1]]
      const dimLinePoint = add(linePoint2, sub(item.dimLinePoint, item.linePoint2))
      return withTextAfter(item, { ...item, linePoint1, linePoint2, dimLinePoint })
    })
  const away = sub(items[0].dimLinePoint, items[0].linePoint2)
  const remade = stops.slice(1).map((linePoint2, i): ChainItem => {
    // What was written for one distance means no other.
    const { textPt: _text, defaultTextPt: _default, dimensionText: _written, ...look } = items[i]
    return { ...look, linePoint1: stops[i], linePoint2, dimLinePoint: add(linePoint2, away) }
  })
  return withTies(
    remade,
    row.map(({ i }) => ties[i]),
  )
}

/**
 * The chain after somebody has moved it with a part of what it measures: it goes on from the axes that have stayed. Nothing
 * when it is right as it is. `entityAt` tells what a point goes with, and whether that was moved too.
 */
export function goneWithPart(
  items: readonly ChainItem[],
  former: readonly ChainItem[],
  entityAt: (names: readonly string[]) => { entity: DbEntity; isMoved: boolean } | undefined,
): ChainItem[] | undefined {
  const [points, before] = [measuredPoints(items), measuredPoints(former)]
  const step = sub(points[0], before[0])
  const isWhole =
    points.length === before.length && points.every((point, i) => samePoint(sub(point, before[i]), step, SAME_PLACE))
  // An undone step brings its own ties along.
  const isSame = (tie: PointTie | undefined, i: number) => tie?.away === tiesOf(former)[i]?.away
  if (!isWhole || samePoint(step, { x: 0, y: 0 }) || !tiesOf(items).every(isSame)) return undefined
  const held = tiesOf(items).map((tie) => tie && entityAt(tie.on))
  const staying = new Map(
    held.flatMap((one, i): [number, Point][] =>
      // From others it was moved away before.
      one && !one.isMoved && runsAcross(one.entity, wayOf(items)) && linkOf(one.entity, former, i)
        ? [[i, before[i]]]
        : [],
    ),
  )
  if (!staying.size || !held.some((one) => one?.isMoved)) return undefined
  const aside = dot(step, leftNormal(wayOf(items)))
  const ties = tiesOf(items).map((tie, i) =>
    tie && aside && staying.has(i) ? { ...tie, away: (tie.away ?? 0) - aside } : tie,
  )
  return followed(withTies(items, ties), staying, new Set(staying.keys()))
}
