import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { entitiesNear, wiresBeside } from './crossings.ts'
import { acrossGap, chained, isInLine, type Tip, tipsOf } from './gaps.ts'
import type { DbPlaneWiring } from './planeWiring.ts'
import { closeGapsOf, joinParts } from './partedWires.ts'
import { WiringPosition } from './props.ts'
import { crossingsOf } from './stretches.ts'

/**
 * Which wire lies on top where two cross. The lower one is shown with a gap there, which nobody stores: each window works
 * it out from the wires as they are.
 */

const NEAR = 1e-3

const crossedBy = (wire: DbPlaneWiring, transaction: BatchRequestTransaction): DbPlaneWiring[] =>
  wiresBeside(wire, transaction).filter(
    (other) => other.customedProps.wiringPosition !== WiringPosition.none && crossingsOf(wire, other).length > 0,
  )
const rankOf = ({ customedProps }: DbPlaneWiring): number => customedProps.rank ?? 0

function place(wire: DbPlaneWiring, wiringPosition: WiringPosition, transaction: BatchRequestTransaction): void {
  if (wire.isDestroyed()) return
  joinParts(wire, transaction)
  closeGapsOf(wire, transaction)
  const ranks = crossedBy(wire, transaction).map(rankOf)
  const isOver = wiringPosition === WiringPosition.over
  const rank = !ranks.length ? wire.customedProps.rank : isOver ? Math.max(...ranks) + 1 : Math.min(...ranks) - 1
  wire.write({ wiringPosition, rank })
  transaction.updateEntity(wire)
}

/** A new wire lies as it says of itself. */
export function layAcross(wire: DbPlaneWiring, transaction: BatchRequestTransaction): void {
  const { wiringPosition = WiringPosition.over } = wire.customedProps
  if (wiringPosition !== WiringPosition.none) place(wire, wiringPosition, transaction)
}

/** Puts wires on top of all that they cross. Of two among them the first one lies on top. */
export function raiseWires(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): void {
  for (const wire of wires.toReversed()) place(wire, WiringPosition.over, transaction)
}
/** Puts wires below all that they cross. Of two among them the first one lies on top. */
export function lowerWires(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): void {
  for (const wire of wires) place(wire, WiringPosition.under, transaction)
}

/** Makes one wire of those that share an end or go on in line across a gap. The first one says what it is like. */
export function connectWires(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): boolean {
  const neighbourOf = (tip: Tip): Tip | undefined => {
    const others = wires.filter((other) => other !== tip.wire && !other.isDestroyed()).flatMap(tipsOf)
    const meeting = others.filter(({ point }) => samePoint(point, tip.point, NEAR))
    // Of several that go on from here the straight one.
    const near = (box: Parameters<typeof entitiesNear>[0]) => entitiesNear(box, tip.wire.parentId, transaction)
    const next = meeting.find((other) => isInLine(tip, other)) ?? meeting[0] ?? acrossGap(tip, near)
    return next && wires.includes(next.wire) ? next : undefined
  }
  const nextPair = (wire: DbPlaneWiring): [Tip, Tip] | undefined => {
    for (const tip of wire.isDestroyed() ? [] : tipsOf(wire)) {
      const next = neighbourOf(tip)
      if (next) return [tip, next]
    }
    return undefined
  }
  let isChanged = false
  for (const wire of wires)
    for (let pair = nextPair(wire); pair; pair = nextPair(wire)) {
      joinWires(...pair, transaction)
      isChanged = true
    }
  return isChanged
}

/** Makes one wire of two. The first one stays, with its values. */
function joinWires(tip: Tip, other: Tip, transaction: BatchRequestTransaction): void {
  tip.wire.setPieces(chained(tip, other))
  transaction.updateEntity(tip.wire)
  transaction.destroyEntity(other.wire)
}
