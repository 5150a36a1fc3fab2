import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { FormatOptions } from '#database/core/objects/properties.ts'
import { LINE_TYPE, LineWeight } from '#database/core/tables/lineTypes.ts'

/** What can be carried over, in the order of the dialog. */
export const families = [
  'setColor',
  'setLayer',
  'setLineType',
  'setLineTypeScale',
  'setLineWeight',
  'setDimension',
  'setText',
  'setHatch',
  'setPolylinePlus',
] as const satisfies readonly (keyof FormatOptions)[]
export type Family = (typeof families)[number]
export type Families = Record<Family, boolean>

/** Everything, unless it was left out before. */
export const chosenFamilies = (options: FormatOptions = {}): Families =>
  Object.fromEntries(families.map((family) => [family, options[family] !== false])) as Families

/** The source's own values beside what every object has. */
export function valuesOf({ attrs, layer }: DbEntity): Partial<Record<Family, string>> {
  const weight = attrs.lineWeight || LineWeight.mappings.ByLayer
  const [word = String(weight)] = Object.entries(LineWeight.mappings).find(([, value]) => value === weight) ?? []
  return {
    setColor: attrs.color || DEFAULT_COLOR.byLayer,
    setLayer: layer?.name || '0',
    setLineType: attrs.lineType || LINE_TYPE.byLayer,
    setLineTypeScale: String(attrs.lineTypeScale || 1),
    setLineWeight: word,
  }
}
