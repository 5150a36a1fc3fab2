import { useId } from 'react'

interface Props {
  label: string
  min: number
  max: number
  step?: number
  value: number
  disabled?: boolean
  /** How the value is written beside the label. */
  write?(value: number): string
  onChange(value: number): void
}

/** The browser's own: one of the kit works on after each step, and a held key is faster than that. */
export function ToolSlider({ label, write = String, onChange, ...range }: Props) {
  const id = useId()
  return (
    <div className="tool-slider">
      <label htmlFor={id}>{label}</label>
      <output htmlFor={id}>{write(range.value)}</output>
      <input id={id} type="range" {...range} onChange={({ target }) => onChange(target.valueAsNumber)} />
    </div>
  )
}
