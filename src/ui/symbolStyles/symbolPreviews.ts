/*
 * Turns datum and roughness symbols into picture strings. Each exported function builds a record
 * at the origin, makes a temporary entity of it in the given drawing and hands that to
 * drawPreview, together with the size of the picture.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { DbDatumIdentifier } from '#database/entities/datum/datumIdentifier.ts'
import { DATUM_STYLE, type DatumStyleProps, type DbDatumIdentifierStyle } from '#database/entities/datum/datumStyle.ts'
import type { RoughnessData } from '#database/entities/roughness/geoRoughness.ts'
import type { RoughnessStyleProps } from '#database/entities/roughness/style.ts'

/** Symbols in styles that need not be stored. Empty where nobody draws. */

/** As wide and high as the frame in which they are shown, and twice as fine. */
const SIZE = { width: 560, height: 152 }
const SYMBOL_SIZE = { width: 624, height: 240 }

/**
 * The given properties are spread last, so a caller could replace the rotation of 0. Without a
 * current layer, layerId is undefined.
 */
const placed = (drawing: DbDrawing, customedProps: ObjectAttrs) => ({
  layerId: drawing.currentLayer?.selId,
  color: '7',
  position: { x: 0, y: 0 },
  customedProps: { drawingRotate: 0, ...customedProps },
})

export async function getDatumPreview(drawing: DbDrawing, properties: DatumStyleProps): Promise<string> {
  const record = placed(drawing, { symbolPoint: { x: 0, y: 8 }, textContent: 'A', fontSize: 2 })
  const letter = drawing.createTempEntity<DbDatumIdentifier>(ObjectNameEnum.DatumIdentifier, record)
  // The properties come as a temporary style, which must be on the letter before it is drawn.
  letter.shownStyle = drawing.createTempEntity<DbDatumIdentifierStyle>(DATUM_STYLE, { properties })
  return drawPreview(drawing, [letter], SIZE)
}

export async function getRoughnessPreview(drawing: DbDrawing, style: RoughnessStyleProps): Promise<string> {
  const data = { requiredValue: 'Ra 3.2', textureSymbol: 'Vertical' }
  // Here the style goes in as plain properties beside the data, without an entity of its own.
  const record = placed(drawing, { symbolPoint: { x: 0, y: 1 }, style, data })
  return drawPreview(drawing, [drawing.createTempEntity(ObjectNameEnum.SurfaceRoughness, record)], SIZE)
}

/** What a symbol says, in the style that the drawing has for it. */
export async function getRoughnessDataPreview(drawing: DbDrawing, data: RoughnessData): Promise<string> {
  // Spreading false adds nothing, so a symbol without a leader gets no connectBasePoint at all.
  const record = placed(drawing, {
    symbolPoint: { x: 0, y: 1 },
    data,
    ...(data.isLeaderType && { connectBasePoint: { x: 6, y: -6 } }),
  })
  return drawPreview(drawing, [drawing.createTempEntity(ObjectNameEnum.SurfaceRoughness, record)], SYMBOL_SIZE)
}
