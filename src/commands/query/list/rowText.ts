/*
 * Turns a property of an object into the label and the text that a reader sees. `rowValue` tries
 * the special cases first, namely options, empty values, yes or no, layers, line weights and
 * inheritance, and only then formats a number. The kind of the property picks the form, except
 * that areas and sweeps are told from lengths and angles by name.
 */
import {
  angleForm,
  areaForm,
  lengthForm,
  type NumberForm,
  plainForm,
  radianForm,
  sweepForm,
  wholeForm,
} from '#common/numbers/numberForms.ts'
import { shownName } from '#common/storedNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PropertyItem } from '#database/core/objects/properties.ts'
import { LineWeight } from '#database/core/tables/lineTypes.ts'

export type Text = (id: string, values?: Record<string, any>) => string

export function rowLabel({ intlId, intlParams }: PropertyItem, text: Text): string {
  if (!intlParams) return text(intlId)
  const { first, second, ...params } = intlParams
  // These two name messages themselves.
  const words = Object.entries({ first, second }).filter(([, id]) => id !== undefined)
  // The other parameters go into the message as they are, while these are ids and must be
  // translated first.
  return text(intlId, { ...params, ...Object.fromEntries(words.map(([key, id]) => [key, text(String(id))])) })
}

/** Areas have another unit than lengths, and scales have none. */
export const hasUnit = (key: string): boolean => !/area|scale/i.test(key)

const numberForms: Readonly<Record<string, (drawing: DbDrawing) => NumberForm>> = {
  'linear-unit': ({ systemVariable }) => lengthForm(systemVariable),
  // This key and "sweep" are chosen by `rowValue` from the name of the property.
  area: ({ systemVariable }) => areaForm(systemVariable),
  'angle-unit': ({ systemVariable }) => angleForm(systemVariable),
  sweep: ({ systemVariable }) => sweepForm(systemVariable),
  'to-angle': () => radianForm,
  'int-number': () => wholeForm,
}

const followers: Readonly<Record<string, string>> = { ByLayer: 'field.byLayer', ByBlock: 'field.byBlock' }

/** Of lengths only areas are named so. */
export const isArea = ({ kind, name }: Pick<PropertyItem, 'kind' | 'name'>): boolean =>
  kind === 'linear-unit' && /area$/i.test(name)

/** Of angles those between two directions. */
export const isSweep = ({ kind, name }: Pick<PropertyItem, 'kind' | 'name'>): boolean =>
  kind === 'angle-unit' && /^(total|fill|item|axis)Angle$/.test(name)

/** A value as one reads it. */
export function rowValue({ name, kind, options }: PropertyItem, entity: DbEntity, text: Text): string {
  const value = entity.getPropertyByKey(name)
  // Options come before the check for empty values, so one of them may also stand for null.
  const option = options?.find((one) => one.value === value)
  if (option) return option.labelIntlId ? text(option.labelIntlId) : String(option.label)
  if (value === undefined || value === null) return ''
  if (typeof value === 'boolean') return text(value ? 'noun.yes' : 'noun.no')
  if (kind === 'layer') return entity.drawing.layers.find(({ selId }) => selId === value)?.name ?? String(value)
  // Line weights are stored as numbers but shown by their names in the mapping.
  const weight = kind === 'line-weight' && Object.entries(LineWeight.mappings).find(([, one]) => one === value)
  const word = weight ? weight[0] : String(value)
  if (word in followers) return text(followers[word])
  // A weight stops here even though its value is a number, or it would be formatted as a quantity.
  if (typeof value !== 'number' || weight) return word
  const isSquare = isArea({ kind, name })
  const formOf = numberForms[isSquare ? 'area' : isSweep({ kind, name }) ? 'sweep' : kind] ?? (() => plainForm)
  const { format, unit } = formOf(entity.drawing)
  // Areas keep the unit of their own form, although `hasUnit` denies one to their names.
  if (!unit || !(isSquare || hasUnit(name))) return format(value)
  // The degree sign follows directly, as in "90°", other units after a blank, as in "300 mm".
  return unit === '°' ? `${format(value)}°` : `${format(value)} ${shownName(unit)}`
}
