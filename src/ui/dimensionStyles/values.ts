import { equal, isAbsent, objectReplaceForRead } from '#common/objects.ts'
import { carryOver } from '#database/core/objects/record.ts'
import type { DbDimensionStyle, DimensionStyleAttrs } from '#database/entities/dimension/dimensionStyle.ts'
import {
  DimensionStyleUses,
  type StyleGroups,
  type StyleOverrides,
  styleDefaults,
} from '#database/entities/dimension/style.ts'

type Fields = Record<string, any>

const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null

const complete = (defaults: Fields, record: Fields | null | undefined): Fields =>
  Object.fromEntries(
    Object.entries(defaults).map(([key, usual]) => {
      const own = record?.[key]
      return [key, isRecord(usual) ? complete(usual, isRecord(own) ? own : undefined) : isAbsent(own) ? usual : own]
    }),
  )

/** A whole record: what the style leaves out has the value that it is drawn with. */
export function getAllDim(record: StyleOverrides | null | undefined): StyleGroups {
  const groups = complete(styleDefaults, record) as StyleGroups
  const { text, line } = record ?? {}
  if (text?.textStyleId) groups.text.textStyleId = text.textStyleId
  groups.text.angleTextAlign = text?.angleTextAlign ?? groups.text.textAlign
  groups.line.extendLine.fixedLengthDimLine =
    line?.extendLine?.fixedLengthDimLine ?? groups.line.extendLine.fixLength >= 0
  return groups
}

/** One record for all dimensions, and those of single kinds or of the override where there are any. */
export type StyleValues = { [use in DimensionStyleUses]: StyleOverrides | null }

export const styleUses = Object.values(DimensionStyleUses)

/** That for all dimensions is whole, so that the changes of several people can be told apart. */
export const valuesOf = ({ attrs }: { attrs: DimensionStyleAttrs }): StyleValues => ({
  ...(Object.fromEntries(styleUses.map((use) => [use, attrs[use] ?? null])) as StyleValues),
  allDim: getAllDim(attrs.allDim),
})

/** What dimensions of that use are drawn with. */
export const groupsOf = (values: StyleValues, use: DimensionStyleUses): StyleGroups =>
  getAllDim(objectReplaceForRead(values.allDim ?? {}, use === DimensionStyleUses.ALL_DIM ? undefined : values[use]))

/**
 * Of the records that differ, what was changed: the rest stays as it is stored, or left out, since colleagues may be
 * changing it.
 */
export const changesOf = (style: DbDimensionStyle, values: StyleValues): Partial<StyleValues> => {
  const stored = valuesOf(style)
  return Object.fromEntries(
    styleUses
      .filter((use) => !equal(stored[use], values[use]))
      .map((use) => [
        use,
        values[use] && changedOnly(style.attrs[use] ?? {}, { ...values, [use]: stored[use] }, values, use),
      ]),
  )
}

function changedOnly(record: StyleOverrides, shown: StyleValues, values: StyleValues, use: DimensionStyleUses) {
  const wanted = groupsOf(values, use)
  const changed = carryOver(record, groupsOf(shown, use), wanted, false)
  // Some values follow others as long as nobody has given them.
  return carryOver(changed, groupsOf({ ...values, [use]: changed }, use), wanted, false)
}
