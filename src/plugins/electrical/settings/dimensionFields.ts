/*
 * Describes the input fields for a wire label and its loop number as data that a form can render.
 * Each text field pairs suggested values with a storage key of its own, so what is kept for one
 * does not mix with another. The material is a plain choice among three fixed values.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { LOOP_NUMBERS } from '../objects/wires/loopNumbers.ts'
import type { WireDimension } from '../objects/wires/props.ts'
import { LocalWireSettingKeys as Keys } from './wireSetting.ts'
import * as terms from './wireTerms.ts'

const optionsOf = (values: readonly string[]) => values.map((value) => ({ value }))

export const loopNumberField: ParamField<{ loopNumber: string }> = {
  ...{ field: 'loopNumber', message: 'electrical.loopNumber', kind: 'loopNumber', default: '' },
  ...{ keptAs: Keys.wireLoopNumbers, options: optionsOf(LOOP_NUMBERS) },
}

/**
 * The field name also forms the message key: "spec" is labelled by "electrical.dimension.spec". A
 * new field therefore needs a message of that name.
 */
const listed = (field: keyof WireDimension, values: readonly string[], keptAs: string): ParamField<WireDimension> => ({
  ...{ field, message: `electrical.dimension.${field}`, kind: 'keptText', default: '', keptAs },
  options: optionsOf(values),
})

/** Model and cross-section. Those of weak current begin with a number of cables, and have a list of their own. */
export const cableFields = (hasCableNumber = false): ParamField<WireDimension>[] => [
  listed('type', terms.wireTypes, Keys.wireTypes),
  hasCableNumber
    ? listed('spec', terms.cableSpecs, `${Keys.wireSpecs}.cables`)
    : listed('spec', terms.wireSpecs, Keys.wireSpecs),
]

/** How and where it is laid. */
export const layingFields: readonly ParamField<WireDimension>[] = [
  {
    ...{ field: 'wireMaterialKind', message: 'electrical.dimension.material', kind: 'select', default: '1' },
    options: ['1', '2', '3'].map((value) => ({ value, message: `electrical.dimension.material.${value}` })),
  },
  listed('wiringMode', terms.wiringModes, Keys.wiringModes),
  listed('polingR', terms.conduitDiameters, Keys.wireConduits),
  listed('layPos', terms.layPositions, Keys.wireLayPositions),
]
