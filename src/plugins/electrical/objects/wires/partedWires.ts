import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { besides } from '#plugins/shared/lines/beside.ts'
import { acrossGap, bridge, chained, type Tip, tipsOf } from './gaps.ts'
import type { DbPlaneWiring } from './planeWiring.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { GAP } from './stretches.ts'

/**
 * Wires of older drawings are really cut where others lie over them. Such parts become one wire again once one of them is
 * led elsewhere, or what lies over the gap is changed.
 */

const isWire = (entity: unknown): entity is DbPlaneWiring =>
  (entity as DbEntity).typeName === ElecObjectNameEnum.PLANE_WIRING

const nearTo = (wire: DbPlaneWiring) => (box: Bbox) => besides(wire, box).filter((one) => !one.isDestroyed())

/** Parts of one wire, as far as anybody can tell. */
const isAlike = ({ attrs: a, customedProps: own }: DbPlaneWiring, { attrs: b, customedProps: its }: DbPlaneWiring) =>
  a.layerId === b.layerId && own.loopNumber === its.loopNumber && own.annotation === its.annotation

function nextPart(tip: Tip): Tip | undefined {
  const next = acrossGap(tip, nearTo(tip.wire))
  return next && isAlike(tip.wire, next.wire) ? next : undefined
}
/** Where a wire goes on behind a gap through which others run. */
export function goesOn(tip: Tip): Tip | undefined {
  const next = nextPart(tip)
  if (!next) return undefined
  const points = wiresIn(tip, next).flatMap((wire) => crossings(wire.pieces, tip, next))
  return isGapOf(points, tip, next) ? next : undefined
}

const crossings = (path: readonly PolylineItem[], tip: Tip, next: Tip): Point[] =>
  new GeoPolyline([bridge(tip, next)]).intersectWith(new GeoPolyline([...path]))

/** Both parts end beside what lies over the wire. Where they end farther away something else was between them, such as a lamp. */
function isGapOf(points: readonly Point[], tip: Tip, next: Tip): boolean {
  const reach = 1.5 * GAP * tip.wire.customedProps.drawingRatio
  return [tip, next].every(({ point: end }) => points.some((point) => distance(point, end) < reach))
}

function join(tip: Tip, next: Tip, above: readonly DbPlaneWiring[], changes: PendingChanges): void {
  const { wire } = tip
  wire.setPieces(chained(tip, next))
  const ranks = above.map(({ customedProps }) => customedProps.rank ?? 0)
  if (ranks.length) wire.write({ rank: Math.min(...ranks, (wire.customedProps.rank ?? 0) + 1) - 1 })
  changes.updateEntity(wire)
  changes.destroyEntity(next.wire)
}

const wiresIn = (tip: Tip, next: Tip): DbPlaneWiring[] =>
  nearTo(tip.wire)(new GeoPolyline([bridge(tip, next)]).getBbox())
    .filter(isWire)
    .filter((other) => other !== tip.wire && other !== next.wire && crossings(other.pieces, tip, next).length > 0)

/** Whether a wire ends at something there, or did before the step: then it was never cut. */
export type IsAtDevice = (point: Point) => boolean

/** All parts of a wire as one, where others run through its gaps. */
export function joinParts(wire: DbPlaneWiring, changes: PendingChanges, isAtDevice: IsAtDevice = () => false): void {
  for (;;) {
    const found = tipsOf(wire).flatMap((tip): [Tip, Tip][] => {
      const next = goesOn(tip)
      return next && !isAtDevice(tip.point) ? [[tip, next]] : []
    })
    if (!found.length) return
    join(...found[0], wiresIn(...found[0]), changes)
  }
}

/** Closes the gaps through which changed wires run, or ran. */
export function closeGapsOf(wire: DbPlaneWiring, changes: PendingChanges, isAtDevice: IsAtDevice = () => false): void {
  const former = wire.originAttrs?.customedProps.dataArray as PolylineItem[] | undefined
  const paths = [former, wire.isDestroyed() ? undefined : wire.pieces].filter((path) => path?.length)
  const reach = 10 * wire.customedProps.drawingRatio
  for (const path of paths as PolylineItem[][])
    for (const other of nearTo(wire)(expandBbox(new GeoPolyline(path).getBbox(), reach))) {
      if (!isWire(other) || other === wire || other.locked || other.isDestroyed() || !other.pieces.length) continue
      for (const tip of tipsOf(other)) {
        const next = other.isDestroyed() ? undefined : nextPart(tip)
        if (!next || next.wire === wire) continue
        const own = crossings(path, tip, next)
        const others = wiresIn(tip, next).flatMap((one) => (one === wire ? [] : crossings(one.pieces, tip, next)))
        if (!own.length || !isGapOf([...own, ...others], tip, next) || isAtDevice(tip.point)) continue
        join(tip, next, wire.isDestroyed() ? [] : [wire], changes)
        break
      }
    }
}
