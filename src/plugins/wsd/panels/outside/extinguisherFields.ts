/*
 * Describes the fields of the extinguisher panel and the record they fill. Rows shared with the
 * placed object come from extinguisherRows through placedRows, and the checked numbers from typed,
 * with defaults out of extinguisherNumbers. The radius default is multiplied by RADIUS_UNITS, 10
 * to 1000, because defaults are in units of the record and the dialog divides them again for
 * display.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { amount } from '../../../shared/objects/fields.ts'
import { type ExtinguisherProps, extinguisherRows } from '../../objects/extinguisher/extinguisher.ts'
import {
  extinguisherBoxModelLand,
  extinguisherBoxModelWall,
  ExtinguisherType,
} from '../../objects/extinguisher/tables.ts'
import { extinguisherNumbers, modelsOf, RADIUS_UNITS } from './extinguisherRules.ts'
import { placedRows } from './placedRows.ts'

export interface ExtinguisherLayout extends Omit<ExtinguisherProps, 'protectiveRadius'> {
  /** Hundredths of a metre; the panel asks for metres. */
  protectiveRadius: number
  /** One of the trade; empty for any other. */
  boxModel: string
  /**
   * Millimetres, like boxLength; changeBox fills both from the chosen box, and typing either one
   * empties boxModel.
   */
  boxWidth: number
  boxLength: number
}

type Field = ParamField<ExtinguisherLayout>

/** Numbers are texts while they are typed. */
const typed = (field: keyof typeof extinguisherNumbers, message: string, unit?: string): Field => ({
  ...{ field, message, kind: 'text', unit },
  default: extinguisherNumbers[field] * (field === 'protectiveRadius' ? RADIUS_UNITS : 1),
})

/**
 * placedRows keeps the order of the rows it filters, not that of the names it is given. Separate
 * calls are therefore needed to put the model between type and degree. The model row has no
 * options of its own: ExtinguisherDialog adds them at each render.
 */
export const extinguisherFields: readonly Field[] = [
  ...placedRows<ExtinguisherLayout>(extinguisherRows, 'type'),
  // The panel offers those of the chosen kind.
  { field: 'model', message: 'wsd.extinguisher.model', kind: 'select', default: modelsOf(ExtinguisherType.hand)[0] },
  ...placedRows<ExtinguisherLayout>(extinguisherRows, 'degree'),
  amount('number', 'wsd.extinguisher.number', { default: 1, min: 1, max: 50 }) as Field,
  {
    ...{ field: 'layoutDimensionWays', message: 'wsd.extinguisher.shown', kind: 'select', default: '1' },
    options: [
      { value: '1', message: 'wsd.extinguisher.each' },
      { value: '2', message: 'wsd.extinguisher.one' },
    ],
  },
  typed('protectiveRadius', 'wsd.outside.radius', 'm'),
  typed('scale', 'word.scale'),
  {
    ...{ field: 'boxModel', message: 'wsd.extinguisher.box', kind: 'select', default: '' },
    options: [
      { value: '', message: 'wsd.outside.own' },
      ...[...extinguisherBoxModelLand, ...extinguisherBoxModelWall].map(({ type: value }) => ({ value })),
    ],
  },
  typed('boxWidth', 'wsd.extinguisher.boxWidth', 'mm'),
  typed('boxLength', 'wsd.extinguisher.boxLength', 'mm'),
  ...placedRows<ExtinguisherLayout>(extinguisherRows, 'fontHeight', 'fontStyle'),
]
