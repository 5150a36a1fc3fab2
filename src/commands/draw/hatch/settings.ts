import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbHatch } from '#database/entities/hatch/hatch.ts'
import type { HatchAttrs } from '#database/entities/hatch/hatchAttrs.ts'
import type { Point } from '#geometry/base/types.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import { paperRatio } from '../paperRatio.ts'

/** How an area is filled, as the panel beside the command says. */
export interface HatchSettings {
  /** "SOLID", a name from the table or that of a pattern of the drawing. */
  patternName: string
  /** Radians from the user's x axis. */
  patternAngle: number
  patternScale: number
  /** Of a pattern that the drawing has of its own. */
  hatchPatternId: string
  associative: boolean
  originPoint: Point
  color: string
  backgroundColor: string
}

export const SOLID = 'SOLID'
const STORAGE_KEY = 'HatchSettings'

const defaults = (drawing: DbDrawing): HatchSettings => ({
  patternName: 'ANSI31',
  patternAngle: 0,
  patternScale: paperRatio(drawing),
  hatchPatternId: '',
  associative: true,
  originPoint: { x: 0, y: 0 },
  color: DEFAULT_COLOR.byLayer,
  backgroundColor: DEFAULT_COLOR.none,
})

type StoredSettings = HatchSettings & { drawingId: string; ratio: number }

/** What was chosen last in this drawing; another one has another scale and other patterns. */
export function loadSettings(drawing: DbDrawing): HatchSettings {
  const { drawingId, ratio, ...stored } = lastUsed.get<Partial<StoredSettings>>(STORAGE_KEY, {})
  const settings = { ...defaults(drawing), ...(drawingId === drawing.id && stored) }
  const now = paperRatio(drawing)
  if (drawingId !== drawing.id || settings.hatchPatternId || !ratio || ratio === now) return settings
  // From the model to a sheet, or back.
  return { ...settings, patternScale: (settings.patternScale / ratio) * now }
}
export function keepSettings(drawing: DbDrawing, settings: HatchSettings): void {
  lastUsed.set(STORAGE_KEY, { ...settings, drawingId: drawing.id, ratio: paperRatio(drawing) })
}

export const settingsOf = ({ attrs }: DbHatch, drawing: DbDrawing): HatchSettings => ({
  ...defaults(drawing),
  patternName: attrs.patternName || SOLID,
  patternAngle: attrs.patternAngle ?? 0,
  patternScale: attrs.patternScale || 1,
  hatchPatternId: attrs.hatchPatternId ?? '',
  associative: !!attrs.associative,
  originPoint: attrs.originPoint ?? { x: 0, y: 0 },
  color: attrs.color ?? DEFAULT_COLOR.byLayer,
  backgroundColor: attrs.backgroundColor ?? DEFAULT_COLOR.none,
})

/**
 * Another pattern in the same proportion. The drawing's own are as large as somebody drew them, those of the table are
 * made for paper.
 */
export function withPattern(
  { patternScale, hatchPatternId: before }: HatchSettings,
  { name: patternName, id: hatchPatternId }: { name: string; id: string },
  drawing: DbDrawing,
): Partial<HatchSettings> {
  const unit = (id: string) => (id ? 1 : paperRatio(drawing))
  return { patternName, hatchPatternId, patternScale: (patternScale / unit(before)) * unit(hatchPatternId) }
}

/** The attributes of a hatch that is filled like this; `turn` is the user's x axis in radians. */
export const fillAttrs = (settings: HatchSettings, turn = 0): Omit<HatchAttrs, 'pathGraphics' | 'assocIds'> => ({
  ...settings,
  patternAngle: settings.patternAngle + turn,
  solidFill: settings.patternName === SOLID && !settings.hatchPatternId,
})

export function hasSameFill({ attrs }: DbHatch, fill: ReturnType<typeof fillAttrs>): boolean {
  const name = (a: HatchAttrs) => a.hatchPatternId || (a.solidFill ? SOLID : a.patternName)
  return (
    name(attrs) === name(fill) &&
    attrs.color === fill.color &&
    (attrs.backgroundColor ?? DEFAULT_COLOR.none) === fill.backgroundColor &&
    (name(fill) === SOLID ||
      (numberEqual(attrs.patternAngle ?? 0, fill.patternAngle ?? 0) &&
        numberEqual(attrs.patternScale ?? 1, fill.patternScale ?? 1)))
  )
}
