/*
 * Puts into words how one dimension style departs from another. Both are walked group by group
 * through the same sections that sectionsOf builds for the fields, so names, order and controls
 * match those of the fields. The control of a field decides how its value is worded.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { LineWeight } from '#database/core/tables/lineTypes.ts'
import type { StyleGroups } from '#database/entities/dimension/style.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { StyleField } from '../styles/StyleFields.tsx'
import { sectionsOf, styleGroupNames } from './fields.ts'

type Text = (id: string) => string

const followers: Readonly<Record<string, string>> = {
  [DEFAULT_COLOR.byLayer]: 'field.byLayer',
  [DEFAULT_COLOR.byBlock]: 'field.byBlock',
}

/** A value as one reads it. */
function valueText({ control, value }: StyleField, text: Text, nameOfStyle: (id: unknown) => string): string {
  // Tested before the controls, since a yes or no reads the same whatever the field.
  if (typeof value === 'boolean') return text(value ? 'noun.yes' : 'noun.no')
  if (control === 'textStyle') return nameOfStyle(value)
  // Angles are kept in radians and shown with at most two decimals: 0.5 becomes 28.65°.
  if (control === 'angle') return `${Math.round(toDegree(Number(value)) * 100) / 100}°`
  const option = typeof control === 'object' && 'length' in control && control.find((one) => one.value === value)
  if (option) return text(option.message)
  // Looks up the name that is mapped to this number; a weight without one falls through to the
  // plain value.
  const weight =
    control === 'lineWeight' && Object.entries(LineWeight.mappings).find(([, one]) => one === Number(value))
  const word = weight ? weight[0] : String(value ?? '')
  return word in followers ? text(followers[word]) : word
}

/** In which values a style differs from another one, such as "Text: Height = 5". */
export function getDifferentValues(
  usual: StyleGroups,
  own: StyleGroups,
  text: Text,
  nameOfStyle: (id: unknown) => string = String,
): string[] {
  return styleGroupNames.flatMap((group) => {
    // Keyed by the full path, such as "text.height", because the bare name can occur in several
    // groups.
    const known = new Map(
      sectionsOf(group, usual).flatMap(({ fields }) => fields.map(({ name, value }) => [name, value] as const)),
    )
    return sectionsOf(group, own).flatMap(({ message, fields }) => {
      // Compared by identity, which suits the single values that fields hold.
      const others = fields.filter(({ name, value }) => known.get(name) !== value)
      const said = others.map((field) => `${text(field.message)} = ${valueText(field, text, nameOfStyle)}`)
      // A section without differences adds nothing, so equal styles give an empty list.
      return said.length ? [`${text(message || `dimensionStyle.group.${group}`)}: ${said.join(', ')}`] : []
    })
  })
}
