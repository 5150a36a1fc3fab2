/*
 * Describes the palette rows of a dimension as data: groups of items, each with a name, a label id
 * and a kind of input. A name with a dot is a path into the style settings, such as `arrow.size`,
 * and `isStyleKey` tells these from attributes of the dimension itself, such as `textRotate`.
 * Small builders make the rows, and `getProperty` puts them together for one drawing, with fewer
 * rows for angles.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { PropertyGroup, PropertyItem, PropertyKind } from '#database/core/objects/properties.ts'
import { angleItem, lengthItem, styleOptions } from '../base/propertyRows.ts'
import { arrowNames } from './arrowModels.ts'
import { ToleranceMethod, UnitFormat } from './style.ts'

/** The rows of the palette that all dimensions show: what their style says, which each may set for itself. */

const PREFIX = 'noun.dimensionStyleManager'

/**
 * The first parts of the dotted row names. A row under a new group needs its group here, or
 * `isStyleKey` denies it.
 */
const styleGroups = ['line', 'arrow', 'text', 'fit', 'primaryUnit', 'alternateUnit', 'tolerance']
/**
 * Needs both a dot and a known group: `text.height` passes, while `text` and `dimensionText`
 * don't.
 */
export const isStyleKey = (key: string): boolean => key.includes('.') && styleGroups.includes(key.split('.', 1)[0])

/**
 * `more` is spread last, so it can add options or limits and also replace the name, label or kind.
 */
const row = (name: string, label: string, kind: PropertyKind, more: Partial<PropertyItem> = {}): PropertyItem => ({
  name,
  intlId: `${PREFIX}.${label}`,
  kind,
  ...more,
})

/**
 * Each label id is made from the family and the value, so value 2 of family `move` gets
 * `noun.dimensionStyleManager.move.2`. A new value needs a text under that id.
 */
const choice = (name: string, label: string, values: readonly (string | number)[], family: string): PropertyItem =>
  row(name, label, 'select', {
    options: values.map((value) => ({ value, labelIntlId: `${PREFIX}.${family}.${value}` })),
  })

export const arrowOptions = arrowNames.map((value) => ({ value, labelIntlId: `${PREFIX}.arrow.${value}` }))
/**
 * A function, unlike the arrow options above, because the choices depend on the drawing.
 */
export const dimensionStyleOptions = (drawing: DbDrawing) => styleOptions(drawing.dimensionStyles)

/**
 * Disabled, so it shows the state without letting it be chosen. The values mix booleans with the
 * string `partial`, so comparisons must not treat them as plain true or false.
 */
export const associateRow: PropertyItem = {
  name: 'associate',
  intlId: 'noun.associate',
  kind: 'select',
  disabled: true,
  options: [
    { value: true, labelIntlId: 'noun.yes' },
    { value: false, labelIntlId: 'noun.no' },
    { value: 'partial', labelIntlId: 'cmd.dimension.portion' },
  ],
}

export const DimensionProperty = {
  /** Kinds that measure angles have no factor and no other unit. */
  getProperty(drawing: DbDrawing, measuresLength = true): PropertyGroup[] {
    // Read on each call, so the options follow the styles that the drawing has at that moment.
    const styles = styleOptions(drawing.textStyles)
    // The path under which the unit rows read and write. Lengths use
    // `primaryUnit.linear.precision`, angles `primaryUnit.angular.precision`.
    const unit = measuresLength ? 'primaryUnit.linear' : 'primaryUnit.angular'
    // Built in either case but shown just for lengths. The units group then has six rows with the
    // precision, and a single one for angles, which also lack the group of alternate units.
    const lengths = [
      choice(`${unit}.unitFormat`, 'unitFormat', Object.values(UnitFormat), 'unit'),
      row(`${unit}.dimlfac`, 'scaleFactor', 'number'),
      row(`${unit}.round`, 'round', 'number'),
      row(`${unit}.prefix`, 'prefix', 'string'),
      row(`${unit}.suffix`, 'suffix', 'string'),
    ]
    return [
      {
        groupIntlId: 'noun.property.other',
        items: [row('styleId', 'dimensionStyle', 'select', { options: dimensionStyleOptions(drawing), reload: true })],
      },
      {
        groupIntlId: 'noun.property.lineAndArrow',
        items: [
          row('arrow.first', 'arrow1', 'select', { options: arrowOptions }),
          row('arrow.second', 'arrow2', 'select', { options: arrowOptions }),
          lengthItem('arrow.size', 'noun.arrowsSize'),
          row('line.dimensionLine.color', 'dimensionLineColor', 'color'),
          row('line.dimensionLine.weight', 'dimensionLineWeight', 'line-weight'),
          row('line.extendLine.color', 'extendLineColor', 'color'),
          row('line.extendLine.weight', 'extendLineWeight', 'line-weight'),
          row('line.extendLine.hideLine1', 'hideExtendLine1', 'switch'),
          row('line.extendLine.hideLine2', 'hideExtendLine2', 'switch'),
          row('line.extendLine.originOffset', 'originOffset', 'linear-unit'),
          row('line.extendLine.beyondLength', 'beyondLength', 'linear-unit'),
        ],
      },
      {
        groupIntlId: 'word.text',
        items: [
          row('dimensionText', 'textOverride', 'string'),
          row('measurement', 'measurement', 'number', { disabled: true }),
          row('text.textStyleId', 'textStyle', 'select', { options: styles }),
          lengthItem('text.height', 'noun.property.textHeight'),
          row('text.textColor', 'textColor', 'color'),
          choice('text.vertical', 'vertical', ['top', 'middle', 'bottom', 'external'], 'place'),
          choice('text.textAlign', 'textAlign', ['align', 'level', 'iso'], 'align'),
          row('text.offsetToLine', 'offsetToLine', 'linear-unit'),
          angleItem('textRotate', 'noun.angular', { intlParams: { upper: true } }),
        ],
      },
      {
        groupIntlId: `${PREFIX}.adjustment`,
        items: [
          row('fit.dimScale', 'varianceGlobalScale', 'number', { reload: true }),
          choice('fit.dimatfit', 'fit', [0, 1, 2, 3], 'fitRule'),
          choice('fit.dimtmove', 'textMove', [0, 1, 2], 'move'),
          row('fit.dimtofl', 'lineInside', 'switch'),
          row('fit.dimtix', 'textInside', 'switch'),
        ],
      },
      {
        groupIntlId: `${PREFIX}.units`,
        items: [
          ...(measuresLength ? lengths : []),
          row(`${unit}.precision`, 'precisionLabel', 'int-number', { max: 8 }),
        ],
      },
      ...(measuresLength
        ? [
            {
              groupIntlId: `${PREFIX}.alternateUnits`,
              items: [
                row('alternateUnit.enable', 'alternateUnits', 'switch'),
                row('alternateUnit.scaleFactor', 'scaleFactor', 'number'),
                row('alternateUnit.precision', 'precisionLabel', 'int-number', { max: 8 }),
              ],
            },
          ]
        : []),
      {
        groupIntlId: `${PREFIX}.tolerances`,
        items: [
          choice('tolerance.method', 'toleranceMethod', Object.values(ToleranceMethod), 'tolerance'),
          row('tolerance.upper', 'upper', 'number'),
          row('tolerance.lower', 'lower', 'number'),
          row('tolerance.precision', 'precisionLabel', 'int-number', { max: 8 }),
        ],
      },
    ]
  },
} as const
