import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { leftOf, sharedSpan } from '../../../shared/joints/doubled.ts'
import { JOINT } from '../../../shared/joints/nearby.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import { boxAbout } from '../../../shared/lines/nearbyDevices.ts'
import { pipesAt } from '../../objects/pipe/searching.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { isDbNozzle } from '../../objects/valve/nozzle.ts'
import { sprinklersBehind } from './feeding.ts'

export interface Supply {
  /** How many sprinklers each pipe feeds. */
  counts: ReadonlyMap<DbWaterPipe, number>
  /** Older drawings may have pipes that lie on others, and are the same as those. */
  doubled: ReadonlySet<DbWaterPipe>
}

/** The pipes that lie below all of this one; of two like each other the later one gives way. */
function piecesBelow(pipe: DbWaterPipe, drawing: DbDrawing): DbWaterPipe[] {
  const length = pipe.axis.getLength()
  const others = entitiesHere(drawing, expandBbox(pipe.axis.getBbox(), JOINT)).filter((other): other is DbWaterPipe => {
    if (!isDbWaterPipe(other) || other === pipe || !sharedSpan(pipe.axis, other.axis)) return false
    const shorter = length - other.axis.getLength()
    return pipe.isOneWith(other) && (Math.abs(shorter) > JOINT ? shorter > 0 : other.selId < pipe.selId)
  })
  const axes = others.map(({ axis }) => axis)
  return others.length && !leftOf(pipe.axis, axes).length ? others : []
}

/** What lies behind the pipe through which the water comes in; nothing when pipes form a ring. */
export function supplyBehind(first: DbWaterPipe, drawing: DbDrawing): Supply | undefined {
  const system = first.getCategory()
  const doubled = new Set<DbWaterPipe>()
  const known = new Map<DbWaterPipe, readonly DbWaterPipe[]>()
  const below = (pipe: DbWaterPipe) => {
    const found = known.get(pipe) ?? piecesBelow(pipe, drawing)
    known.set(pipe, found)
    if (found.length) doubled.add(pipe)
    return found
  }
  const endsAt = (pipe: DbWaterPipe, point: { x: number; y: number }) =>
    pipe.getPoints().some((end) => samePoint(end, point, JOINT))
  const pieces = below(first)
  const counts = sprinklersBehind(pieces.find((piece) => endsAt(piece, first.start)) ?? first, {
    endsOf: ({ start, end }) => [start, end],
    at: (point) =>
      pipesAt(point, drawing).filter(
        (pipe) => pipe.getCategory() === system && endsAt(pipe, point) && !below(pipe).length,
      ),
    sprinklersAt: (point) =>
      entitiesHere(drawing, boxAbout(point, JOINT)).filter(
        (one) => isDbNozzle(one) && samePoint(one.position, point, JOINT),
      ).length,
  })
  return counts && { counts, doubled }
}
