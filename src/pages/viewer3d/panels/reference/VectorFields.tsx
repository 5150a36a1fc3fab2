/*
 * Draws one number field per axis for a vector and reports a changed axis as a whole new vector.
 * Without a value the fields are empty and disabled.
 */
import { Vector3 } from 'three'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import { FARTHEST } from '#viewer3d/model/limits.ts'
import '../tools.css'

interface Props {
  title: string
  unit: string
  value?: Vector3
  onChange(value: Vector3): void
}

/** Three numbers, along or about the axes. */
export function VectorFields({ title, unit, value, onChange }: Props) {
  // Shown values are rounded to three decimals, 1.23456 as 1.235. Adding 0 turns a -0 from
  // rounding into 0.
  return (
    <fieldset className="tool-values">
      <legend>{title}</legend>
      {(['x', 'y', 'z'] as const).map((axis) => (
        <NumberInput
          key={axis}
          aria-label={`${title} ${axis}`}
          prefix={axis}
          suffix={unit}
          controls={false}
          min={-FARTHEST}
          max={FARTHEST}
          disabled={!value}
          value={value ? Math.round(value[axis] * 1000) / 1000 + 0 : undefined}
          onChange={(number) => {
            // The copy leaves the caller's vector alone, and the other two axes keep their
            // unrounded values.
            if (value && number !== null) onChange(Object.assign(new Vector3().copy(value), { [axis]: number }))
          }}
          changeOnBlur
        />
      ))}
    </fieldset>
  )
}
