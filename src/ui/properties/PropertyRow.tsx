/*
 * Draws one row of the palette: the name of a property and a field that suits it. PropertyRow
 * works out the shown value and whether it is disabled, and PropertyField picks the component. The
 * special cases are tried first, then the table of kinds, and a text field takes what is left. An
 * edit goes up with the whole item, a focus with its key alone.
 */
import { type ComponentType, memo, useId } from 'react'
import { hasUnit, isArea, isSweep } from '#commands/query/list/rowText.ts'
import { shownName } from '#common/storedNames.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { PropertyKind } from '#database/core/objects/properties.ts'
import ColorField from '../fields/ColorField.tsx'
import { OptionsField } from '../fields/FieldSelect.tsx'
import type { FieldInputs } from '../fields/fieldProps.ts'
import LayerField from '../fields/LayerField.tsx'
import LineTypeField from '../fields/LineTypeField.tsx'
import LineWeightField from '../fields/LineWeightField.tsx'
import {
  AngleField,
  AreaField,
  LengthField,
  PlainNumberField,
  RadianField,
  SweepField,
  TransparencyField,
  WholeNumberField,
} from '../fields/NumberFields.tsx'
import PatternField from '../fields/PatternField.tsx'
import PointStyleField from '../fields/PointStyleField.tsx'
import SwitchField from '../fields/SwitchField.tsx'
import TextField from '../fields/TypedField.tsx'
import { useText } from '../kit/context.ts'
import type { PropertyFormItem } from './formData.ts'

/**
 * A kind that is absent here, such as 'string', gets the text field. 'select' is absent too,
 * because PropertyField deals with it before it looks here. The fields take values of different
 * types, so the table cannot name one type for all of them.
 */
const kinds: Readonly<Partial<Record<PropertyKind, ComponentType<FieldInputs<any>>>>> = {
  number: PlainNumberField,
  'int-number': WholeNumberField,
  switch: SwitchField,
  color: ColorField,
  layer: LayerField,
  'line-type': LineTypeField,
  'line-weight': LineWeightField,
  'linear-unit': LengthField,
  'angle-unit': AngleField,
  'to-angle': RadianField,
  point: PointStyleField,
  hatch: PatternField,
}
/** Of every object, and said to be a text. */
const OPACITY = 'opacity'

/**
 * Just what is needed to choose and limit a field, so a caller can use PropertyField without a
 * whole palette row.
 */
type FieldItem = Pick<PropertyFormItem, 'key' | 'kind' | 'min' | 'max' | 'options'>

/** The field for a property of this kind. */
export function PropertyField({ item, ...props }: Omit<FieldInputs<any>, 'field'> & { item: FieldItem }) {
  const text = useText()
  const { key, kind, min, max, options = [] } = item
  // A choice needs its options turned into labels, which no other field takes. A message id wins
  // over a plain label, and the value itself is the last resort: an option with value 3 and
  // neither of them is shown as "3".
  if (kind === 'select')
    return (
      <OptionsField
        {...props}
        options={options.map(({ value, label, labelIntlId }) => ({
          value,
          label: labelIntlId ? text(labelIntlId) : String(label ?? value),
        }))}
      />
    )
  // A ground may be missing, and follows nobody.
  if (kind === 'color' && /background|fill/i.test(key))
    return <ColorField {...props} value={props.value || DEFAULT_COLOR.none} first={[DEFAULT_COLOR.none]} />
  // This test and the next look at the key as well as the kind. They have to come before the
  // table, which goes by kind and would give such a property its general field.
  if (isArea({ kind, name: key })) return <AreaField {...props} field={{ min, max }} />
  if (isSweep({ kind, name: key })) return <SweepField {...props} field={{ min, max }} />
  // Opacity is found by its key, since its kind would lead to the text field.
  const Field = key === OPACITY ? TransparencyField : (kinds[kind] ?? TextField)
  return <Field {...props} field={{ min, max, unit: hasUnit(key) ? undefined : '' }} />
}

interface Props {
  item: PropertyFormItem
  /**
   * Disables the field even where the item itself could be edited.
   */
  isLocked: boolean
  onChange(item: PropertyFormItem, value: unknown): void
  onFocus(key: string): void
}

/** One property: its name, and the field for its kind. */
export const PropertyRow = memo(function PropertyRow({ item, isLocked, onChange, onFocus }: Props) {
  // Ties the label to its field. It is unique to each mounted row, so rows with equal keys do not
  // share an id.
  const id = useId()
  // What nobody can write there is most often the name of a symbol.
  const isName = item.kind === 'string' && item.disabled && typeof item.value === 'string'
  return (
    <div className="property-row" onFocus={() => onFocus(item.key)}>
      <label htmlFor={id} title={item.displayName}>
        {item.displayName}
      </label>
      <PropertyField
        id={id}
        item={item}
        value={isName ? shownName(item.value as string) : (item.value as string)}
        disabled={isLocked || item.disabled}
        onChange={(value) => onChange(item, value)}
      />
    </div>
  )
})
