import { ObjectNameEnum } from '#common/objectTypes.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { arcCircle, arcSweep } from '#geometry/arc/arcMath.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { ArcRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, polar, samePoint, transform } from '#geometry/base/vec.ts'
import { itemArc } from '#geometry/polyline/segments.ts'
import { mirrors } from '../base/motions.ts'
import type { Tie } from './following.ts'

/** A circle, or the one that an arc belongs to. */
export interface Round {
  center: Point
  radius: number
  arc?: ArcRecord
}

/** What has become of the circle or arc that a dimension sits on. */
export interface RoundChange {
  from: Round
  to: Round
  /** What ran clockwise runs the other way. */
  isReversed: boolean
  /** Where a point has gone that keeps its distance from the centre. */
  carry(point: Point): Point
}

/** Points of blocks go through a matrix and back. */
const ON_CURVE = 1e-3

type Placed = DbEntity & { getTransformMatrix?(): Matrix }

const roundOf = (arc: ArcRecord): Round => {
  const { cx, cy, radius } = arcCircle(arc)
  return { center: { x: cx, y: cy }, radius, arc }
}

/** The round pieces of an outline, each at its place among all. */
function roundsOf(entity: DbEntity): (Round | undefined)[] {
  if (entity.typeName === ObjectNameEnum.Circle) {
    const { cx, cy, radius } = entity.attrs as unknown as { cx: number; cy: number; radius: number }
    return [{ center: { x: cx, y: cy }, radius }]
  }
  if (entity.typeName === ObjectNameEnum.Arc) return [roundOf(entity.attrs as unknown as ArcRecord)]
  const items = [entity.toPolylineItem() ?? []].flat() as PolylineItem[]
  return items.map((item) => (item.type === 'arc' ? roundOf(itemArc(item)) : undefined))
}

/** The piece of an entity that lies on this circle. */
export const roundOn = (entity: DbEntity, { center, radius }: Round): Round | undefined =>
  roundsOf(entity).find(
    (round) => round && samePoint(round.center, center, ON_CURVE) && numberEqual(round.radius, radius, ON_CURVE),
  )

interface Directions {
  before: number
  after: number
  isMirrored?: boolean
}

function changeOf(from: Round, to: Round, { before, after, isMirrored }: Directions): RoundChange {
  const carry = (point: Point) => {
    const turned = directionAngle(from.center, point) - before
    return polar(to.center, distance(from.center, point), after + (isMirrored ? -turned : turned))
  }
  const isReversed = from.arc && to.arc ? from.arc.isSweep !== to.arc.isSweep : Boolean(isMirrored)
  return { from, to, isReversed, carry }
}

/** Turned and mirrored arcs take everything round. One with other ends has only moved or grown. */
function directionsOf({ center, arc }: Round, to: Round): Directions {
  if (!arc || !to.arc || !numberEqual(arcSweep(arc), arcSweep(to.arc), 1e-6)) return { before: 0, after: 0 }
  return {
    before: directionAngle(center, arc.start),
    after: directionAngle(to.center, to.arc.start),
    isMirrored: arc.isSweep !== to.arc.isSweep,
  }
}

/** A block takes the whole circle along. */
function changeInBlock({ former, entity }: { former: Placed; entity: Placed }, from: Round, onCurve: Point) {
  const [before, after] = [former, entity].map((block) => block.getTransformMatrix?.())
  if (!before || !after) return undefined
  const inside = before.clone().inverse()
  const [center, there] = [from.center, onCurve].map((point) => transform(transform(point, inside), after))
  return changeOf(
    from,
    { center, radius: distance(center, there) },
    {
      before: directionAngle(from.center, onCurve),
      after: directionAngle(center, there),
      isMirrored: mirrors(before) !== mirrors(after),
    },
  )
}

/** An entity that says itself what has become of the circles in it. */
export interface WithOwnRounds extends DbEntity {
  changeOfRound(center: Point, onCurve: Point): RoundChange | undefined
}
const hasOwnRounds = (entity: DbEntity): entity is WithOwnRounds => 'changeOfRound' in entity

/**
 * Of the circle about `center` that runs through `onCurve`; nothing when the entity has none. Of several arcs on it the
 * one is meant that ends there.
 */
export function roundChange({ entity, former }: Tie, center: Point, onCurve: Point): RoundChange | undefined {
  if (hasOwnRounds(entity)) return entity.changeOfRound(center, onCurve)
  const own: Round = { center, radius: distance(center, onCurve) }
  const now = roundsOf(entity)
  if (!former) {
    const [to, other] = now.filter(Boolean)
    return to && !other ? changeOf(own, to, { before: 0, after: 0 }) : undefined
  }
  if (former.existBlock()) return changeInBlock({ former, entity }, own, onCurve)
  const old = roundsOf(former)
  const isIt = (round?: Round) =>
    round && samePoint(round.center, center, ON_CURVE) && numberEqual(round.radius, own.radius, ON_CURVE)
  const ends = ({ arc }: Round) => Boolean(arc && (samePoint(arc.start, onCurve) || samePoint(arc.end, onCurve)))
  const ending = old.findIndex((round) => round && isIt(round) && ends(round))
  const index = ending < 0 ? old.findIndex(isIt) : ending
  const [from, to] = [old[index], now[index]]
  return from && to && changeOf(from, to, directionsOf(from, to))
}
