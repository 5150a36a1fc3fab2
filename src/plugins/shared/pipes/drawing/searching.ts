import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, between, endPoint, goesOn, isArc, otherEnd } from '../../joints/axis.ts'
import { JOINT } from '../../joints/nearby.ts'
import { besides, entitiesHere } from '../../lines/beside.ts'
import { boxAbout } from '../../lines/nearbyDevices.ts'
import type { DbBaseWaterPipe } from '../baseWaterPipe.ts'
import { isBetween } from '../heights.ts'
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

/** A line of pipes that go on in each other, however often branches divide it. */
export interface Run<D> {
  axis: Axis
  pieces: readonly D[]
}

/** It goes on as long as the ends of its pieces meet, whatever they fall. */
export function runOf<D extends DbBaseWaterPipe<any>>(pipe: D, { isPipe }: Wanted<D>): Run<D> {
  const pieces = [pipe]
  let { axis } = pipe
  for (const end of isArc(axis) ? [] : (['start', 'end'] as const)) {
    let last = pipe
    for (;;) {
      const joint = endPoint(axis, end)
      const [next] = besides(pipe, boxAbout(joint, JOINT)).flatMap((one) => {
        if (!isPipe(one) || one.isDestroyed() || pieces.includes(one) || !one.meets(last, joint)) return []
        const its = (['start', 'end'] as const).find((side) => goesOn(axis, end, one.axis, side))
        const isMet = its && samePoint(endPoint(one.axis, its), joint, JOINT)
        return isMet ? [{ one, far: endPoint(one.axis, otherEnd(its)) }] : []
      })
      if (!next) break
      last = next.one
      pieces.push(last)
      axis = end === 'end' ? between(axis, axis.start, next.far) : between(axis, next.far, axis.end)
    }
  }
  return { axis, pieces }
}

/** Metres, as nobody measures them. */
const NOTHING = 1e-6

/**
 * How high a falling run is at a place, for something that ends there and is as high as the run is elsewhere: nobody knows
 * by heart how far a pipe has fallen. Nothing where something lies at its height already.
 */
export function fallAt<D extends DbBaseWaterPipe<any>>(
  point: Point,
  height: number,
  met: readonly D[],
  kind: Wanted<D>,
): number | undefined {
  if (met.some((pipe) => Math.abs(pipe.heightAt(point) - height) < NOTHING)) return undefined
  const falling = met.find((pipe) => {
    const heights = runOf(pipe, kind).pieces.flatMap((piece) => [piece.elevation, piece.endElevation])
    const [low, high] = [Math.min(...heights), Math.max(...heights)]
    return high - low > NOTHING && isBetween(height, [low, high])
  })
  return falling?.heightAt(point)
}

/** Of a run the piece in which a place lies, or that ends next to it. */
export function pieceAt<D extends DbBaseWaterPipe<any>>({ pieces }: Run<D>, place: Point): D {
  const away = ({ axis }: D) => axis.getNearest(place).minDist
  return pieces.reduce((best, one) => (away(one) < away(best) - JOINT ? one : best))
}
