/*
 * Describes the panel values of an air unit and translates them to and from the properties of the
 * entity. The panel has one choice of view where the entity has two flags; propsOf and valuesOf
 * convert between them and have to stay each other's reverse.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { yesNo } from '#plugins/shared/objects/fields.ts'
import { type AirUnitLook, type AirUnitProps, SIMPLE } from '../../objects/airUnits/airUnit.ts'
import type { AirUnitSection } from '../../objects/airUnits/sections.ts'

const DETAILED = '2'

export interface AirUnitValues extends Omit<AirUnitLook, 'elevation' | 'topview'> {
  symbolData?: AirUnitSection[]
  view: 'elevation' | 'topview'
}

/** Where new units find how the last one was shown. */
export const AIR_UNIT_KEY = 'params.airUnit'

export const lookFields: readonly ParamField<AirUnitValues>[] = [
  {
    ...{ field: 'view', message: 'hvac.airUnit.view', kind: 'select', default: 'elevation' },
    options: ['elevation', 'topview'].map((value) => ({ value, message: `hvac.airUnit.${value}` })),
  },
  {
    ...{ field: 'style', message: 'word.style', kind: 'select', default: DETAILED },
    options: [
      { value: SIMPLE, message: 'hvac.airUnit.simple' },
      { value: DETAILED, message: 'hvac.airUnit.detailed' },
    ],
    // The style can be chosen only for the side view; its value is kept and stored in either case.
    when: ({ view }) => view === 'elevation',
  },
  yesNo('showSize', 'hvac.airUnit.showSize'),
  yesNo('showDescription', 'hvac.airUnit.showDescription'),
  {
    ...{ field: 'descriptionInformation', message: 'word.text', kind: 'text', default: '' },
    when: ({ showDescription }) => showDescription,
  },
]

/**
 * Exactly one flag is set: 'topview' gives elevation false and topview true. Missing sections
 * become an empty list.
 */
export function propsOf(values: AirUnitValues): Pick<AirUnitProps, 'symbolData' | 'params'> {
  const { symbolData = [], view, style, showSize, showDescription, descriptionInformation } = values
  const isElevation = view === 'elevation'
  const params = { style, showSize, showDescription, descriptionInformation }
  return { symbolData, params: { elevation: isElevation, topview: !isElevation, ...params } }
}

/**
 * Only the elevation flag decides; the other is dropped so that it does not end up among the panel
 * values.
 */
export function valuesOf({ symbolData, params }: AirUnitProps): AirUnitValues {
  const { elevation, topview: _other, ...look } = params
  return { symbolData, view: elevation ? 'elevation' : 'topview', ...look }
}
