/*
 * Numbers new openings and turns their records into entities. Free numbers and the check for
 * clashes both go by the tags of the openings that the drawing lists, so a number counts as taken
 * once its opening is there. The same builder serves the drawing and the preview, which keeps
 * their looks alike.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { _VCH_DIM, previewTextStyle } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbCustomDoorWindow } from '../../objects/opening/opening.ts'
import type { OpeningParams } from '../../objects/opening/openingProps.ts'
import { ArchType } from '../../shared/names.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'

/** The record of an opening as it was shown, with its number. */
export interface NewOpening {
  position: Point
  rotate: number
  sx: number
  sy: number
  sz: number
  symbolId?: string
  color?: string
  customedProps: Partial<OpeningParams>
}

const openingsOf = (drawing: DbDrawing) => drawing.getModelsByTypeName(ArchType.DOOR_WINDOW) as DbCustomDoorWindow[]

/** The next running numbers that no opening has, apart from those that are about to get new ones. */
export function freeNumbers(
  drawing: DbDrawing,
  prefix: string,
  count: number,
  except: ReadonlySet<DbEntity> = new Set(),
): string[] {
  const others = openingsOf(drawing).filter((opening) => !except.has(opening))
  const taken = new Set(others.map(({ customedProps }) => customedProps.tag))
  const found: string[] = []
  // With the prefix `C`, a count of 2 and `C1` and `C3` taken, this gives `C2` and `C4`: gaps are
  // filled first.
  for (let number = 1; found.length < count; number++) if (!taken.has(prefix + number)) found.push(prefix + number)
  return found
}

/** From left to right, what stands above each other downwards. */
export function inReadingOrder<T>(list: readonly T[], placeOf: (item: T) => Point): T[] {
  return [...list].sort((one, other) => {
    const [a, b] = [placeOf(one), placeOf(other)]
    // Places up to 1 apart in x count as one above the other, and there the larger y comes first.
    return Math.abs(a.x - b.x) > 1 ? a.x - b.x : b.y - a.y
  })
}

/**
 * Doors built of leaves keep their symbol in the custom properties, others at the top level, so
 * both are asked before two openings are compared.
 */
const shownSymbol = ({ symbolId, customedProps }: ObjectAttrs): string => customedProps.symbolId || symbolId || ''

/** Whether openings that look otherwise have this number. */
export function isNumberOfAnother(drawing: DbDrawing, opening: NewOpening): boolean {
  const { tag } = opening.customedProps
  return (
    Boolean(tag) &&
    openingsOf(drawing).some(
      ({ attrs }) => attrs.customedProps.tag === tag && shownSymbol(attrs) !== shownSymbol(opening as ObjectAttrs),
    )
  )
}

export const isWindow = ({ customedProps }: NewOpening): boolean => customedProps.name === doorWindowTypes.window

/** With its number, ready for the drawing or for the pointer. */
export function makeOpening(
  drawing: DbDrawing,
  record: NewOpening,
  { layerId, textStyleId }: { layerId: string; textStyleId?: string },
  isPreview = false,
): DbCustomDoorWindow {
  // A colour in the record wins over the one by layer, while `layerId` comes last and can't be
  // overridden by the record.
  const attrs = { color: DEFAULT_COLOR.byLayer, lineType: 'ByLayer', parent_id: drawing.id, ...record, layerId }
  const make = isPreview ? drawing.createPreviewEntity : drawing.createNormalEntity
  // The method was taken off the drawing, so `call` has to give it back its `this`.
  const opening = make.call(drawing, ArchType.DOOR_WINDOW, attrs) as unknown as DbCustomDoorWindow
  // The number is made and adjusted after this, when the opening has been fitted.
  opening.fitWall(true)
  const { tag } = record.customedProps
  if (!tag) return opening
  opening.addChildEntities([opening.createTag(tag, textStyleId ?? previewTextStyle(drawing, _VCH_DIM), layerId)])
  opening.adjustDoorWindowTag()
  return opening
}
