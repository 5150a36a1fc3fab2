import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { directionAngle, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, dot } from '#geometry/base/vec.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import {
  clearOf,
  endLine,
  type OutlineArm,
  outline,
  STUB,
  type Stroke,
  wall,
} from '#plugins/shared/fittings/outline.ts'
import { getBridgeHatchSettingItemBySystem } from '../../settings/trays/bridgeSetting.ts'

/** What trays and their fittings have in common. */
export interface TrayLook {
  /** Such as "强电"; by it they have their layer and their fill. */
  system: string
  /** The layer of the fill. */
  hatchLayerId?: string
  /** Of the drawing when it was laid. */
  drawingRatio: number
}

/** Patterns lie askew to the sides of trays that run askew, and go on from one to the next round corners. */
function slantOf(way: Point): number {
  const quarters = directionAngle({ x: 0, y: 0 }, way) / (Math.PI / 2)
  return (quarters - Math.round(quarters)) * (Math.PI / 2)
}

/** A closed outline, and what the drawing fills it with. */
export function filled(
  border: readonly Stroke[],
  way: Point,
  { system, hatchLayerId, drawingRatio }: TrayLook,
  drawing: DbDrawing,
): TemplateRecord[] {
  const { hatchVisible, hatchData } = getBridgeHatchSettingItemBySystem(system, drawing)
  if (!hatchVisible) return [...border]
  const { patternName, patternScale, patternAngle } = hatchData
  const fill = {
    ...{ typeName: ObjectNameEnum.Hatch, pathGraphics: JSON.stringify([border]), patternName },
    ...{ solidFill: patternName === 'SOLID', patternAngle: toRadian(patternAngle) + slantOf(way), color: 'ByLayer' },
    ...{ patternScale: patternScale * drawingRatio, ...(hatchLayerId && { layerId: hatchLayerId }) },
  }
  return [fill, ...border]
}

/** How far a fitting extends along a tray of that width; on a sheet trays are drawn as small as on paper. */
export const _getExtensionDistance = (bridgeWidth: number, scale = 100): number => (bridgeWidth + 6 * scale) / 2

const STRAIGHT = 1e-4
const areInLine = (a: Arm, b: Arm): boolean => dot(a.way, b.way) < STRAIGHT - 1

/** Two trays leave an elbow at an angle. A tee has two in line and a third one, a cross two pairs. */
export function isFittingFor(arms: readonly Arm[]): boolean {
  const pairs = arms.flatMap((arm, i) => arms.slice(i + 1).map((other) => [arm, other] as const))
  const isApart = pairs.every(([a, b]) => areInLine(a, b) || Math.abs(cross(a.way, b.way)) > 0.05)
  const count = pairs.filter(([a, b]) => areInLine(a, b)).length
  return isApart && arms.length < 5 && count === arms.length - 2
}

/** Clear of the others, where these are much wider. `scale` is that of the space in which they lie. */
export const bridgeReaches = (arms: readonly Arm[], scale: number): number[] =>
  arms.map((arm, i) => Math.max(_getExtensionDistance(arm.width, scale), clearOf(arms, i, (STUB * scale) / 100)))

/** Once round a fitting: inner corners are cut, the outer one of an elbow is sharp. */
export const cornerBorder = (arms: readonly OutlineArm[]): Stroke[] =>
  outline(arms, (a, b) => [
    ...wall(arms[a], arms[b], cross(arms[a].way, arms[b].way) > 0 ? 'cut' : 'sharp'),
    endLine(arms[b]),
  ])
