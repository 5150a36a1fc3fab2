import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { PipeKind } from '#plugins/shared/pipes/drawing/kind.ts'
import * as searching from '#plugins/shared/pipes/drawing/searching.ts'
import { WaterType } from '../../names.ts'
import { type DbWaterPipe, isDbWaterPipe } from './waterPipe.ts'

export const waterPipes: PipeKind<DbWaterPipe> = {
  pipeType: WaterType.WATER_PIPE,
  standpipeType: WaterType.WSD_STANDPIPE,
  isPipe: isDbWaterPipe,
  alike: ['type', 'diameter', 'shelter', 'material', 'lineWeight', 'startElevation', 'endElevation'],
}

/** The pipes of a system that a new segment crosses away from its own ends. */
export const pipesCrossedBy = (points: readonly Point[], drawing: DbDrawing, type: string): DbWaterPipe[] =>
  searching.pipesCrossedBy(points, drawing, {
    isPipe: (one: DbEntity): one is DbWaterPipe => isDbWaterPipe(one) && searching.isOfSystem(one, type),
  })

/** The lowest and the highest rank among them. */
export const getBoundaryShelter = (points: readonly Point[], drawing: DbDrawing, type: string): [number, number] =>
  searching.ranksOf(pipesCrossedBy(points, drawing, type))

/** Those that run through a point or end there. */
export const pipesAt = (point: Point, drawing: DbDrawing, reach?: number): DbWaterPipe[] =>
  searching.pipesAt(point, drawing, { ...waterPipes, reach })

/** What lies in line with a pipe, however often branches divide it. */
export const runOf = (pipe: DbWaterPipe): searching.Run<DbWaterPipe> => searching.runOf(pipe, waterPipes)
/** Of what lies in line with a pipe the piece in which a place lies, or that ends next to it. */
export const pieceAt = (pipe: DbWaterPipe, place: Point): DbWaterPipe => searching.pieceAt(runOf(pipe), place)
