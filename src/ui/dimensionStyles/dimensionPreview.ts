/*
 * Draws sample dimensions for style values that need not be stored yet. getDimPreview makes a
 * temporary style of them and enters it in the drawing's map of temporary styles under its cid.
 * getDimEntities then makes temporary entities that carry this cid as their styleId, and
 * drawPreview turns them into the resulting string.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing, DrawingAttrs } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import { getPreviewDimensionData } from '#database/entities/dimension/previewData.ts'
import { DimensionStyleUses } from '#database/entities/dimension/style.ts'
import { groupsOf, type StyleValues } from './values.ts'

/** Twice as fine as the frame in which it is shown. */
const SIZE = { width: 1000, height: 320 }
const COLOR = '7'
/** For which the sample at scale 1 is made. */
const TEXT_HEIGHT = 3.5

/** Sample dimensions with the style of that identifier. */
export function getDimEntities(
  drawing: DbDrawing,
  scale: number,
  styleId: string,
  use: DimensionStyleUses,
): DbEntity[] {
  const layerId = drawing.currentLayer?.selId ?? ''
  const data = getPreviewDimensionData(drawing.attrs as DrawingAttrs, '', layerId, scale, undefined, use)
  const { polylinePluses, rotatedDimensions, alignedDimensions, leaderDimensions } = data
  // The style and the colour come after the spread, so they win over whatever the sample record
  // holds.
  const made = (typeName: string, records: ObjectAttrs[]) =>
    records.map((record) => drawing.createTempEntity(typeName, { ...record, styleId, color: COLOR }))
  return [
    ...made(ObjectNameEnum.PolylinePlus, polylinePluses),
    ...made(ObjectNameEnum.RotatedDimension, rotatedDimensions),
    ...made(ObjectNameEnum.AlignedDimension, alignedDimensions),
    ...made(ObjectNameEnum.LeaderDimension, leaderDimensions),
  ]
}

/** What dimensions of that use look like. Empty where nobody draws. */
export async function getDimPreview(drawing: DbDrawing, values: StyleValues, use: DimensionStyleUses): Promise<string> {
  const shown = groupsOf(values, use)
  // For a single kind its merged values stand in as those for all dimensions. For ALL_DIM the
  // records of the single kinds stay, so a sample of such a kind can still show its own values.
  const record = use === DimensionStyleUses.ALL_DIM ? { ...values, allDim: shown } : { allDim: shown }
  const style = drawing.createTempEntity(ObjectNameEnum.DimensionStyle, { name: '', ...record })
  drawing.tempDimensionStyleMap.set(style.cid, style)
  try {
    // Lets the sample grow with its text: dimScale 2 and height 7 give 2 * 7 / 3.5 = 4.
    const scale = (shown.fit.dimScale * shown.text.height) / TEXT_HEIGHT
    return drawPreview(drawing, getDimEntities(drawing, scale, style.cid, use), SIZE)
  } finally {
    // Runs also when making the samples throws, so a failed preview leaves no style behind in the
    // map.
    drawing.tempDimensionStyleMap.delete(style.cid)
  }
}
