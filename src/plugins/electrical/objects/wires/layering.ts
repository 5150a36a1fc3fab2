import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { vertices } from '#geometry/polyline/items.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { crossingsOf, cutWire, divideWire, entitiesNear, GAP, withoutStretches, wiresBeside } from './crossings.ts'
import { acrossGap, bridge, chained, isInLine, type Tip, tipsOf } from './gaps.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from './planeWiring.ts'
import { WiringPosition } from './props.ts'

/** Which wire lies on top where two cross: the lower one is cut there. */

const NEAR = 1e-3

type Wires = ReadonlySet<DbPlaneWiring>

const gapOf = (wire: DbPlaneWiring): number => GAP * wire.customedProps.drawingRatio

/** Where a wire runs through a gap of another one. */
function crossingsOfGap(tip: Tip, other: Tip, wire: DbPlaneWiring): Point[] {
  const ends = vertices(wire.pieces)
  const found = new GeoPolyline([bridge(tip, other)]).intersectWith(wire.toGeo())
  return found.filter((point) => !ends.some((end) => samePoint(end, point, NEAR)))
}

/** The ends of others that lie so near to the wire that a gap might be between. */
const tipsBeside = (wire: DbPlaneWiring, transaction: BatchRequestTransaction, reach: number): Tip[] =>
  wiresBeside(wire, transaction, reach)
    .flatMap(tipsOf)
    .filter(({ point }) => wire.toGeo().getNearest(point).minDist < reach)

/** A gap that is there already becomes as wide as another wire needs it that runs through it. */
function widenGaps(wire: DbPlaneWiring, transaction: BatchRequestTransaction): void {
  const gap = gapOf(wire)
  for (const tip of tipsBeside(wire, transaction, gap - NEAR)) {
    const next = acrossGap(tip, transaction)
    const [place] = next ? crossingsOfGap(tip, next, wire) : []
    const missing = place ? gap - distance(place, tip.point) : 0
    if (missing <= NEAR) continue
    const parts = withoutStretches(tip.wire.pieces, (placesOf) =>
      placesOf(tip.point).map((at) => [at - missing, at + missing]),
    )
    divideWire(tip.wire, parts, transaction)
  }
}

/** Cuts what a wire crosses, but for those that stay on top. Answers what was cut, with all its parts. */
export function layOver(
  wire: DbPlaneWiring,
  transaction: BatchRequestTransaction,
  above: Wires = new Set(),
): Map<DbPlaneWiring, DbPlaneWiring[]> {
  widenGaps(wire, transaction)
  const cut = new Map<DbPlaneWiring, DbPlaneWiring[]>()
  for (const other of wiresBeside(wire, transaction)) {
    const points = above.has(other) ? [] : crossingsOf(wire, other)
    if (points.length) cut.set(other, cutWire(other, points, gapOf(wire), transaction))
  }
  return cut
}

/** Cuts a wire where it crosses others, but for those that lie below it. */
export function layUnder(
  wire: DbPlaneWiring,
  transaction: BatchRequestTransaction,
  below: Wires = new Set(),
): DbPlaneWiring[] {
  const others = wiresBeside(wire, transaction).filter((other) => !below.has(other))
  const points = others.flatMap((other) => crossingsOf(wire, other))
  return cutWire(wire, points, gapOf(wire), transaction)
}

/** Makes one wire of two. The first one stays, with its values. */
export function joinWires(tip: Tip, other: Tip, transaction: BatchRequestTransaction): DbPlaneWiring {
  const { wire } = tip
  wire.setPieces(chained(tip, other))
  transaction.updateEntity(wire)
  transaction.destroyEntity(other.wire)
  return wire
}

/** Parts of one wire, as far as anybody can tell. */
const isAlike = ({ attrs: a, customedProps: own }: DbPlaneWiring, { attrs: b, customedProps: its }: DbPlaneWiring) =>
  a.layerId === b.layerId && own.loopNumber === its.loopNumber && own.annotation === its.annotation

function gapsOf(wire: DbPlaneWiring, transaction: BatchRequestTransaction): [Tip, Tip][] {
  return tipsOf(wire).flatMap((tip): [Tip, Tip][] => {
    const next = acrossGap(tip, transaction)
    return next && isAlike(wire, next.wire) ? [[tip, next]] : []
  })
}

/** Closes the gaps of a wire through which others run that may lie below it, one after the other. */
function closeGaps(wire: DbPlaneWiring, above: Wires, transaction: BatchRequestTransaction): void {
  for (;;) {
    const crossed = gapsOf(wire, transaction).find(([tip, next]) =>
      wiresThrough(tip, next, transaction).some((other) => !above.has(other)),
    )
    if (!crossed) return
    joinWires(...crossed, transaction)
  }
}

const wiresThrough = (tip: Tip, next: Tip, transaction: BatchRequestTransaction): DbPlaneWiring[] =>
  entitiesNear(new GeoPolyline([bridge(tip, next)]).getBbox(), tip.wire.parentId, transaction)
    .filter(isDbPlaneWiring)
    .filter((other) => other !== tip.wire && other !== next.wire && crossingsOfGap(tip, next, other).length > 0)

/** Puts wires on top of all that they cross. Of two among them the first one lies on top. */
export function raiseWires(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): void {
  const above = new Set<DbPlaneWiring>()
  const waiting = [...wires]
  for (let wire = waiting.shift(); wire; wire = waiting.shift()) {
    if (wire.isDestroyed()) continue
    closeGaps(wire, above, transaction)
    wire.write({ wiringPosition: WiringPosition.over })
    transaction.updateEntity(wire)
    const points = [...above].flatMap((other) => crossingsOf(wire, other))
    for (const part of cutWire(wire, points, gapOf(wire), transaction)) {
      for (const [other, parts] of layOver(part, transaction, above))
        if (waiting.includes(other)) waiting.push(...parts.slice(1))
      above.add(part)
    }
  }
}

/** Puts wires below all that they cross. Of two among them the first one lies on top. */
export function lowerWires(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): void {
  const below = new Set<DbPlaneWiring>()
  for (const wire of [...wires].reverse()) {
    if (wire.isDestroyed()) continue
    // What it has parted becomes whole, but for the gaps that others need.
    for (const tip of tipsBeside(wire, transaction, 2 * gapOf(wire))) {
      if (tip.wire.isDestroyed() || below.has(tip.wire)) continue
      const next = gapsOf(tip.wire, transaction).find(
        ([own, other]) => own.end === tip.end && crossingsOfGap(own, other, wire).length,
      )
      if (!next) continue
      const others = wiresThrough(...next, transaction).filter((other) => other !== wire)
      const whole = joinWires(...next, transaction)
      const points = others.flatMap((other) => crossingsOf(whole, other))
      cutWire(whole, points, gapOf(whole), transaction)
    }
    wire.write({ wiringPosition: WiringPosition.under })
    transaction.updateEntity(wire)
    for (const part of layUnder(wire, transaction, below)) below.add(part)
  }
}

/** Makes one wire of those that share an end or go on in line across a gap. The first one says what it is like. */
export function connectWires(wires: readonly DbPlaneWiring[], transaction: BatchRequestTransaction): boolean {
  const neighbourOf = (tip: Tip): Tip | undefined => {
    const others = wires.filter((other) => other !== tip.wire && !other.isDestroyed()).flatMap(tipsOf)
    const meeting = others.filter(({ point }) => samePoint(point, tip.point, NEAR))
    // Of several that go on from here the straight one.
    const next = meeting.find((other) => isInLine(tip, other)) ?? meeting[0] ?? acrossGap(tip, transaction)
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
