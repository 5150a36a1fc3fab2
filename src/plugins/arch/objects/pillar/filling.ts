/*
 * Decides whether a pillar is filled, picks the pattern for its material and builds the hatch
 * record. The decision joins the pillar's own values with a setting of the whole drawing, which is
 * read again at each call. The record takes its pattern name from the caller, so choosing a
 * pattern and building the hatch stay separate steps.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { getArchSetting } from '../../shared/archSettings.ts'
import { getWallColumnFillingHatchName, isFilled, MaterialNameEnum } from '../../shared/materials.ts'

/**
 * The full props of a pillar fit here as they stand, since just these three are needed.
 */
interface Filled {
  material: string
  drawingRatio: number
  hatchVisible: boolean
}

export const isFilling = (drawing: DbDrawing): boolean => Boolean(getArchSetting(drawing).properties.wallColumnFilling)

export const isPillarFilled = (drawing: DbDrawing, pillar: Filled, isPillar: boolean): boolean => {
  // Picking the three fields keeps the rest of the props out of `isFilled`.
  const { material, drawingRatio, hatchVisible } = pillar
  return isFilled({ material, drawingRatio, hatchVisible, isFilling: isFilling(drawing), isPillar })
}

export const patternByMaterial = ({ drawingRatio, material }: Filled): string =>
  getWallColumnFillingHatchName(drawingRatio, material)

/** The filling of a closed outline. Lengths of patterns are those on paper. */
export const pillarHatch = (
  outline: readonly object[],
  patternName: string,
  {
    drawingRatio = 0,
    hatchAngle = 0,
    hatchLayerId,
    opacity,
  }: { drawingRatio?: number; hatchAngle?: number; hatchLayerId?: string | null; opacity?: number },
): TemplateRecord => ({
  typeName: ObjectNameEnum.Hatch,
  pathGraphics: JSON.stringify([outline]),
  patternName,
  solidFill: patternName === MaterialNameEnum.SOLID,
  patternAngle: toRadian(hatchAngle),
  patternScale: drawingRatio,
  color: 'ByLayer',
  ...(opacity !== undefined && { opacity }),
  ...(hatchLayerId && { layerId: hatchLayerId }),
})
