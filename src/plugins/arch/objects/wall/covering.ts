import type { Point } from '#geometry/base/types.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'

/** Whether a pillar stands at a point. Its very outline counts, whichever way rounding went. */
export const isCovered = (ring: readonly Point[], point: Point, tol = JOINT): boolean =>
  isPointInPoly(point, ring) || ring.some((corner, i) => distanceToSegment(ring.at(i - 1)!, corner, point) <= tol)
