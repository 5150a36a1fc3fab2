import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { pipesAt } from '../../objects/pipe/searching.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'

interface At {
  drawing: DbDrawing
  view: Pick<ViewHost, 'getSelectRect'>
}

/**
 * The pipe within the pick box about a point, the nearest first; of one system when that is named. Where several lie over
 * each other, one of the systems that suit what is put there.
 */
export function pipeUnder(
  point: Point,
  { drawing, view }: At,
  system?: string,
  suiting: readonly string[] = [],
): DbWaterPipe | undefined {
  const away = ({ axis }: DbWaterPipe) => axis.getNearest(point).minDist
  const suits = (pipe: DbWaterPipe) => Number(suiting.includes(pipe.getCategory()))
  return pipesAt(point, drawing, view.getSelectRect(point).width / 2)
    .filter((pipe) => system === undefined || pipe.getCategory() === system.trim())
    .sort((a, b) => suits(b) - suits(a) || away(a) - away(b))[0]
}

/** What is put beside a pipe stands on it. Nothing where there is no pipe. */
export const ontoPipe = (point: Point, at: At, system?: string): Point | undefined =>
  pipeUnder(point, at, system)?.axis.getNearest(point).snapPos
