import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { directionAngle, unitAt } from '#geometry/base/angle.ts'
import { cross, midPoint } from '#geometry/base/vec.ts'
import type { PipeKind } from '#plugins/shared/pipes/drawing/kind.ts'
import { pipesCrossedBy, ranksOf } from '#plugins/shared/pipes/drawing/searching.ts'
import { HvacType } from '../../names.ts'
import { type DbCondensatePipe, isDbCondensatePipe } from './condensatePipe.ts'

export const hvacPipes: PipeKind<DbCondensatePipe> = {
  pipeType: HvacType.CONDENSATE_PIPE,
  standpipeType: HvacType.HVAC_STANDPIPE,
  isPipe: isDbCondensatePipe,
  alike: ['type', 'insideDiameter', 'shelter', 'material', 'lineWeight', 'elevation', 'endElevation', 'liquid', 'gas'],
}

/** The rank with which a new pipe passes over all that it crosses. */
export const rankAbove = (points: readonly Point[], drawing: DbDrawing): number =>
  ranksOf(pipesCrossedBy(points, drawing, hvacPipes))[1] + 1

/** Pipes of a bundle in their order across its direction, to the left, with the distance from each to the one before. */
export function sortPipes(pipes: readonly DbCondensatePipe[]): { _pipes: DbCondensatePipe[]; dists: number[] } {
  const [first] = pipes
  const way = unitAt(directionAngle(first.start, first.end))
  const places = pipes
    .map((pipe) => ({ pipe, at: cross(way, midPoint(pipe.start, pipe.end)) }))
    .sort((a, b) => a.at - b.at)
  return {
    _pipes: places.map(({ pipe }) => pipe),
    dists: places.map(({ at }, i) => (i ? at - places[i - 1].at : 0)),
  }
}
