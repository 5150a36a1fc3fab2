/*
 * Describes for each kind of mark how its values are read into an editing panel and how changes
 * are written back. `valuesOf` turns an entity into values under the names of the panel's fields,
 * and `changed` returns new attributes made from the old ones and the changes. Marks whose values
 * map directly to attributes or parameters share two builders. Method and elevation marks have
 * kinds of their own, because their texts must be made anew from what the panel returns.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { previewTextStyle } from '#database/styles/textStyles.ts'
import {
  type DbElevationDimension,
  isDbElevationDimension,
} from '../../../objects/annotation/elevation/elevationDimension.ts'
import type { ElevationAttrs } from '../../../objects/annotation/elevation/elevationProps.ts'
import { contentsOf, type ElevationRow } from '../../../objects/annotation/elevation/values.ts'
import { type DbMethodDimension, isDbMethodDimension } from '../../../objects/annotation/method/methodDimension.ts'
import type { MethodProps } from '../../../objects/annotation/method/rows.ts'
import { ArchObjectNameEnum, ArchType } from '../../../shared/names.ts'
import type { EditableKind } from '../../shared/editTogetherJig.ts'
import { elevationLooks } from '../elevation/elevationLooks.ts'
import { styleOf } from '../elevation/elevationStyle.ts'
import { numberField, usualStyle } from '../fields.ts'
import {
  arrowLooks,
  cutIndexLooks,
  cutSymbolLooks,
  frameLooks,
  leadLooks,
  methodLooks,
  pointingIndexLooks,
  titleLooks,
} from '../looks.ts'
import { rowsOfText } from '../method/rowsOfText.ts'

type Values = Record<string, any>
type MarkKind = EditableKind<Values>

const ask = 'arch.mark.select'
/**
 * Goes by the ending of the name: `textStyleId` is a style, `cutIndexStyle` is not. A field
 * without this ending gets no fallback from `withStyles`.
 */
export const isStyle = (field: string): boolean => /StyleId$/.test(field)

/** Who chooses no text style means the usual one. */
const withStyles = ({ drawing }: DbEntity, changes: Values): Values =>
  Object.fromEntries(
    Object.entries(changes).map(([field, value]) => [
      field,
      isStyle(field) && !value ? previewTextStyle(drawing, usualStyle(field)) : value,
    ]),
  )
/**
 * Absent values take the field's default, while a stored 0, false or empty text is kept. A missing
 * style becomes an empty text, which `withStyles` reads as no choice. `others` are copied as they
 * are, without a default.
 */
const valuesIn = (record: ObjectAttrs, fields: readonly ParamField<any>[], others: readonly string[] = []): Values => ({
  ...Object.fromEntries(others.map((field) => [field, record[field]])),
  ...Object.fromEntries(
    fields.map(({ field, default: usual }) => [field, record[field] ?? (isStyle(field) ? '' : usual)]),
  ),
})

/** Its values are attributes, under the names of its panel. */
const plain = (typeName: string, fields: readonly ParamField<any>[]): MarkKind => ({
  ask,
  called: `kind.${typeName}`,
  matches: (entity) => entity.typeName === typeName,
  fields: () => fields,
  valuesOf: ({ attrs }) => valuesIn(attrs, fields),
  // Only fields in `changes` pass through `withStyles`, so a mark keeps its style unless that was
  // among the changes.
  changed: (entity, changes) => ({ ...entity.attrs, ...withStyles(entity, changes) }),
})
/** Its values are parameters. `others` decide which fields are shown. */
const parametric = (typeName: string, fields: readonly ParamField<any>[], others?: readonly string[]): MarkKind => ({
  ...plain(typeName, fields),
  valuesOf: ({ attrs }) => valuesIn(attrs.customedProps, fields, others),
  // Both levels are copied, so parameters that the panel does not show survive.
  changed: (entity, changes) => ({
    ...entity.attrs,
    customedProps: { ...entity.attrs.customedProps, ...withStyles(entity, changes) },
  }),
})

export const leadKind = plain(ArchObjectNameEnum.LeadDimension, leadLooks)
export const arrowKind = plain(ArchObjectNameEnum.ArrowDimension, arrowLooks)
export const titleKind = plain(ArchObjectNameEnum.GraphDimension, titleLooks)
export const cutIndexKind = plain(ArchObjectNameEnum.CutIndexDimension, cutIndexLooks)
export const pointingIndexKind = parametric(
  ArchType.POINTING_INDEX_DIMENSION,
  [...pointingIndexLooks, ...frameLooks],
  ['indexFrameType'],
)
export const cutSymbolKind = parametric(ArchType.CUT_INDEX_SYMBOL, cutSymbolLooks, ['cutIndexStyle'])

const methodFields = [...methodLooks, numberField('dotSize', 'arch.methodDimension.dotSize', 0.8)]
export const methodKind: MarkKind = {
  ask,
  called: 'kind.methodDimension',
  matches: isDbMethodDimension,
  fields: () => methodFields,
  // The panel has one style and one height for the whole mark, taken from the first row; without
  // rows they are empty and 3.5. These entries follow `valuesIn` so that they win over it.
  valuesOf(entity) {
    const { customedProps: props } = entity as DbMethodDimension
    const [first] = props.texts
    return {
      ...valuesIn(props, methodFields),
      textContent: (entity as DbMethodDimension).getTextContents(),
      textStyleId: first?.textStyleId ?? '',
      textHeight: first?.fontSize ?? 3.5,
    }
  },
  changed(entity, changes) {
    // A row calls the height `fontSize`, hence the new name. Text, style and height are taken out
    // here so that they do not end up in the mark's own props.
    const { textContent, textStyleId, textHeight: fontSize, ...own } = withStyles(entity, changes)
    const props: MethodProps = { ...entity.attrs.customedProps, ...own }
    // New rows take the look of the first one, but not its `delta`.
    const { delta: _written, ...look } = props.texts[0] ?? { fontSize: 3.5 }
    // Without a new text the rows stay: a change of the height to 5 alone sets `fontSize` 5 in
    // each row and keeps the rest.
    const rows = textContent === undefined ? props.texts : rowsOfText(textContent, look, props)
    const texts = rows.map((row) => ({
      ...row,
      ...(textStyleId !== undefined && { textStyleId }),
      ...(fontSize !== undefined && { fontSize }),
    }))
    return { ...entity.attrs, customedProps: { ...props, texts } }
  },
}

/**
 * A change to one of these means the contents must be written again; other changes leave them
 * alone.
 */
const written = ['rows', 'fixed', 'floorBracket', 'elevationBracket']
const elevationFields: readonly ParamField<any>[] = [
  ...elevationLooks,
  { field: 'rows', message: 'arch.elevation.rows', kind: 'elevationRows', default: [] },
]
export const elevationKind: MarkKind = {
  ask,
  called: 'kind.elevationDimension',
  matches: isDbElevationDimension,
  fields: () => elevationFields,
  valuesOf: (entity) => ({
    ...valuesIn(entity.attrs, elevationFields),
    rows: (entity as DbElevationDimension).getElevationAndFloorRows(),
  }),
  changed(entity, changes) {
    const { rows, ...own } = withStyles(entity, changes)
    const { type } = own
    // Merged before the contents are made, since `contentsOf` needs the new decimals and brackets.
    // The style of a new type comes last and wins over `own`.
    const attrs = {
      ...(entity.attrs as ElevationAttrs),
      ...own,
      ...(type && styleOf(type)),
    }
    if (!written.some((field) => field in changes)) return attrs
    // Rows nobody edited are read back from the mark, so a change of `fixed` alone can still
    // rewrite the contents.
    const known: ElevationRow[] = rows ?? (entity as DbElevationDimension).getElevationAndFloorRows()
    const { elevation, floor } = contentsOf(attrs, known)
    return { ...attrs, elevationContent: elevation, floorContent: floor, wholeContent: null }
  },
}
