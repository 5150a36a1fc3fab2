/*
 * Brings the different forms of a snap result to one shape, a point and whether it was snapped.
 */
import type { SnapAnswer } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'

/**
 * Handed out as the same object each time, so callers must not change it.
 */
const DEFAULT_POINT: Point = { x: 0, y: 0 }

type SnapResult = Point | { point: Point; isSnapPoint: boolean } | Pick<SnapAnswer, 'snapPos' | 'kind'>

/** A bare point is one to which nothing has snapped. */
export const SnapResUtil = {
  getFilterDatabySnapRes(result?: SnapResult): { point: Point; isSnapPoint: boolean } {
    if (!result) return { point: DEFAULT_POINT, isSnapPoint: false }
    if ('point' in result) return result
    if ('snapPos' in result) return { point: result.snapPos, isSnapPoint: result.kind !== undefined }
    return { point: result, isSnapPoint: false }
  },
}
