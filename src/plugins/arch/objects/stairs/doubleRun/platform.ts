/*
 * Draws the landing of a double-run stair in plan. `platformOutline` builds a closed polyline from
 * the depths on both sides, and the class turns it into line records. Thickness and elevation are
 * carried in the properties but don't affect these lines.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { ArchType } from '../../../shared/names.ts'
import { linesAlong } from '../cut.ts'
import { DbPlanStair } from '../stair.ts'

export interface PlatformProps {
  platingThickness: number
  elevation: number
  platformType: unknown
  platformWidth: number
  /** Across the stairwell. */
  platformLength: number
  position: Point
  benchWidth: number
  handrailWidth: number
  wellWidth: number
  leftPlatformWidth: number
  rightPlatformWidth: number
}

/** Below its upper edge; before the well it is as deep as on its shallower side. */
export function platformOutline(props: PlatformProps): Point[] {
  const { platformLength: length, benchWidth, leftPlatformWidth: left, rightPlatformWidth: right } = props
  const well = Math.min(left, right)
  // With 1500 on the left and 1800 on the right, the edge goes along y = -1500 up to x = 2600 -
  // 1200 = 1400 and drops to -1800 there. The first corner is repeated to close the outline.
  const corners = [
    [0, 0],
    [0, -left],
    [benchWidth, -left],
    [benchWidth, -well],
    [length - benchWidth, -well],
    [length - benchWidth, -right],
    [length, -right],
    [length, 0],
    [0, 0],
  ].map(([x, y]) => ({ x, y }))
  // Equal depths make neighbouring corners coincide, which would give lines of no length.
  // Comparing just with the corner before keeps the closing one, though it equals the first.
  return corners.filter((corner, i) => i === 0 || distance(corner, corners[i - 1]) > 0)
}

/** The landing of a double-run stair. */
export class DbPlatform extends DbPlanStair<PlatformProps> {
  static override readonly typeName: string = ArchType.STAIR_PLATFORM
  static override readonly defaultProps = {
    ...{ platingThickness: 100, elevation: 1500, platformWidth: 1500, platformLength: 2600, position: { x: 0, y: 0 } },
    ...{ benchWidth: 1200, handrailWidth: 60, wellWidth: 200, leftPlatformWidth: 1500, rightPlatformWidth: 1500 },
  }

  override buildTemplateEntitiesAttributes(props: PlatformProps): TemplateRecord[] {
    return linesAlong(platformOutline(props)).map((line) => ({
      typeName: ObjectNameEnum.Line,
      color: 'ByBlock',
      ...line,
    }))
  }
}
