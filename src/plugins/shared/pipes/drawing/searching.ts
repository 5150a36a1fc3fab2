import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { JOINT } from '../../joints/nearby.ts'
import { entitiesHere } from '../../lines/beside.ts'
import { boxAbout } from '../../lines/nearbyDevices.ts'
import type { DbBaseWaterPipe } from '../baseWaterPipe.ts'
import type { PipeKind } from './kind.ts'

type Wanted<D extends DbBaseWaterPipe<any>> = Pick<PipeKind<D>, 'isPipe'>

export const isOfSystem = (pipe: DbBaseWaterPipe<any>, system: string): boolean =>
  pipe.customedProps.type.trim() === system.trim()

/** The pipes that a new segment crosses away from its own ends. */
export function pipesCrossedBy<D extends DbBaseWaterPipe<any>>(
  [from, to]: readonly Point[],
  drawing: DbDrawing,
  { isPipe }: Wanted<D>,
): D[] {
  const segment = new GeoLine(from, to)
  return entitiesHere(drawing, expandBbox(segment.getBbox(), JOINT))
    .filter(isPipe)
    .filter((pipe) =>
      segment.intersectWith(pipe.axis).some((point) => !samePoint(point, from) && !samePoint(point, to)),
    )
}

/** The lowest and the highest rank among pipes. */
export function ranksOf(pipes: readonly DbBaseWaterPipe<any>[]): [number, number] {
  const ranks = pipes.map(({ customedProps }) => customedProps.shelter)
  return ranks.length ? [Math.min(...ranks), Math.max(...ranks)] : [0, 0]
}

interface At<D extends DbBaseWaterPipe<any>> extends Wanted<D> {
  reach?: number
}

/** Those that run through a point or end there. */
export const pipesAt = <D extends DbBaseWaterPipe<any>>(
  point: Point,
  drawing: DbDrawing,
  { isPipe, reach = JOINT }: At<D>,
): D[] =>
  entitiesHere(drawing, boxAbout(point, reach))
    .filter(isPipe)
    .filter(({ axis }) => axis.getNearest(point).minDist <= reach)
