import { CIRCLE_SPLIT_NUM } from '#common/numbers/tolerance.ts'
import { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { RenderOptions } from '#database/core/objects/renderer.ts'

const pieces: Partial<Record<PrecisionLevel, number>> = {
  [PrecisionLevel.high]: 180,
  [PrecisionLevel.middle]: 2 * CIRCLE_SPLIT_NUM,
  [PrecisionLevel.veryLow]: 36,
  [PrecisionLevel.superLow]: 20,
}

/** Segments of a full turn at a precision level. */
export function getCircleRenderSplitNum(level?: PrecisionLevel): number {
  return (level === undefined ? undefined : pieces[level]) ?? CIRCLE_SPLIT_NUM
}

/** How far a chord may lie from its arc, in pixels, before its ends show as corners. */
export const VISIBLE_GAP = 0.2
const MOST_PIECES = 20_000

/** Segments of a full turn of this radius: those of the precision level, or as many as it takes to look round. */
export function piecesOfTurn(
  radius: number,
  { precisionLevel, scale }: Pick<RenderOptions, 'scale'> & Partial<RenderOptions>,
): number {
  const least = getCircleRenderSplitNum(precisionLevel)
  const pixels = radius * scale
  if (!(pixels > VISIBLE_GAP)) return least
  const needed = Math.PI / Math.acos(1 - VISIBLE_GAP / pixels)
  return Math.min(MOST_PIECES, Math.max(least, Math.ceil(needed)))
}
