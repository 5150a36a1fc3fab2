/*
 * Builds rows for the tables from which withFields makes the panel and the property palette. Some
 * rows are finished constants; others come from functions that take what differs, such as the
 * field's name, so that one shape serves many objects.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { Major } from '#database/library/symbolLibrary.ts'

/** Rows that several objects have. */

export const heightField: ParamField<{ elevation: number }> = {
  ...{ field: 'elevation', message: 'wsd.object.height', kind: 'number', default: 0 },
  ...{ min: -10_000, max: 10_000, step: 0.1, unit: 'm' },
}
export const symbolField = (major: Major, folder: string): ParamField<{ symbolId: string }> => ({
  ...{ field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '' },
  library: { major, folder },
})
/**
 * The palette leaves this row out. An edit in the panel turns the object by the difference: from
 * 30 to 90 it turns by 60.
 */
export const rotateField: ParamField<{ rotate: number }> = {
  ...{ field: 'rotate', message: 'word.turn', kind: 'number', default: 0, min: -360, max: 360, unit: '°' },
}
type Key<F extends string> = Extract<keyof Record<F, unknown>, string>

/**
 * `more` is spread last and so replaces the defaults. With the unit 'm' the palette shows the
 * upper limit as 1e9 millimetres.
 */
export const amount = <F extends string>(
  field: F,
  message: string,
  more: Partial<ParamField> = {},
): ParamField<Record<F, number>> => ({
  ...{ field: field as Key<F>, message, kind: 'number', default: 0, min: 0, max: 1e6 },
  ...(more as object),
})
export const yesNo = <F extends string>(field: F, message: string): ParamField<Record<F, boolean>> => ({
  ...{ field: field as Key<F>, message, kind: 'switch', default: false },
})
