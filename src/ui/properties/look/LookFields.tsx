/*
 * Gives three ready fields for colour, line type and line weight. Each is a LookField that reads
 * one key of the editor's LookState and hands the choice back to it.
 */
import type { ComponentType } from 'react'
import ColorField from '../../fields/ColorField.tsx'
import type { FieldInputs } from '../../fields/fieldProps.ts'
import LineTypeField from '../../fields/LineTypeField.tsx'
import LineWeightField from '../../fields/LineWeightField.tsx'
import { useEditor, useEventValue, useText } from '../../kit/context.ts'
import type { Look } from './lookState.ts'

function LookField({ of, label, Field }: { of: keyof Look; label: string; Field: ComponentType<FieldInputs<any>> }) {
  const text = useText()
  const state = useEditor()?.look
  // Undefined where the selected objects differ; the field then gets the starred text, "*Varies*"
  // in English.
  const value = useEventValue(state?.changed, () => state?.look[of])
  // With no state there is nothing to write to, so that counts as locked.
  const isLocked = useEventValue(state?.changed, () => state?.isLocked ?? true)
  return (
    <Field
      label={text(label)}
      value={value ?? `*${text('noun.property.multi')}*`}
      disabled={isLocked}
      onChange={(next) => state?.choose(of, next)}
    />
  )
}

/**
 * Kept outside the components: made during a render, it would be a new type each time and the
 * field would be mounted afresh.
 */
const SignedWeight = (props: FieldInputs<number>) => <LineWeightField {...props} hasSign />

export const CurrentColor = () => <LookField of="color" label="word.color" Field={ColorField} />
export const CurrentLineType = () => <LookField of="lineType" label="noun.lineType" Field={LineTypeField} />
export const CurrentLineWeight = () => <LookField of="lineWeight" label="noun.lineWeight" Field={SignedWeight} />
