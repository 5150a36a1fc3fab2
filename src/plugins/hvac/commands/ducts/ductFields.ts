import type { ParamField } from '#common/program/paramFields.ts'
import { type DuctPanelParams, ductFields } from '../../objects/ducts/fields.ts'

/** How new ones lie beside the clicked points. */
export const drawingFields: readonly ParamField<DuctPanelParams>[] = [
  ...ductFields,
  {
    ...{ field: 'alignment', message: 'hvac.duct.alignment', kind: 'select', default: 'center' },
    options: [
      { value: 'center', message: 'hvac.duct.centerLine' },
      { value: 'left', message: 'hvac.duct.leftSide' },
      { value: 'right', message: 'hvac.duct.rightSide' },
    ],
  },
  {
    ...{ field: 'horizontalOffset', message: 'hvac.duct.offset', kind: 'number', default: 0 },
    ...{ min: -100_000, max: 100_000, unit: 'mm' },
  },
]
