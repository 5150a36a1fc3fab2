/*
 * Assembles drawing data for a style preview from a fixed plate, whose coordinates are all
 * multiplied by `scale`. Names, layers, variables and styles come from the given drawing and are
 * passed on by reference, not copied.
 */
import type { DrawingAttrs } from '#database/core/drawing/drawing.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import { DimensionStyleUses } from './style.ts'

/**
 * A drawing that shows what a dimension style looks like, or one use of it: a plate with a slanted edge and its sizes.
 * At scale 1 it suits texts 3.5 high.
 */
export function getPreviewDimensionData(
  drawing: DrawingAttrs,
  editorId: string,
  layerId: string,
  scale = 1,
  id?: string,
  use: DimensionStyleUses = DimensionStyleUses.ALL_DIM,
) {
  const at = (x: number, y: number): Point => ({ x: x * scale, y: y * scale })
  const corners = [at(0, 0), at(60, 0), at(60, 30), at(36, 48), at(0, 48)]
  // In the order of `corners`. From `low` (60, 30) to `high` (36, 48) is the slanted edge, 24
  // across and 18 up, so its aligned size measures 30 at scale 1.
  const [origin, right, low, high, top] = corners
  // A use hides what belongs to the other one: LEADER_TOLERANCE drops the sizes, LINEAR drops the
  // leader, and other values show both.
  const isShown = (other: DimensionStyleUses) => use !== other
  const sizes = isShown(DimensionStyleUses.LEADER_TOLERANCE)
  const { name, owner, layers, systemVariable, dimensionStyles } = drawing
  return {
    ...{ id, name, owner, ownerId: editorId, layers, systemVariable, dimensionStyles },
    polylinePluses: [{ layerId, closed: true, dataArray: GeoPolyline.fromPoints(corners, true).dataArray }],
    rotatedDimensions: sizes
      ? [
          { layerId, linePoint1: origin, linePoint2: right, dimLinePoint: at(60, -12), rotation: 0 },
          { layerId, linePoint1: origin, linePoint2: top, dimLinePoint: at(-12, 48), rotation: Math.PI / 2 },
        ]
      : [],
    alignedDimensions: sizes ? [{ layerId, linePoint1: low, linePoint2: high, dimLinePoint: at(43, 57) }] : [],
    leaderDimensions: isShown(DimensionStyleUses.LINEAR)
      ? [{ layerId, type: 'LineWithArrow', points: [at(20, 48), at(30, 62), at(40, 62)] }]
      : [],
  }
}
