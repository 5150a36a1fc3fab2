import { useText } from '#ui/kit/context.ts'
import './calculators.css'

interface Props {
  /** Message identifiers of labels, with what stands beside them. */
  rows: readonly (readonly [label: string, value: string | number, isOver?: boolean])[]
}

export function Results({ rows }: Props) {
  const text = useText()
  return (
    <dl className="calculator-results" aria-live="polite">
      {rows.map(([label, value, isOver]) => (
        <div key={label} style={{ display: 'contents' }}>
          <dt>{text(label)}</dt>
          <dd className={isOver ? 'is-over' : undefined}>{value}</dd>
        </div>
      ))}
    </dl>
  )
}

/** Names the value by which nothing can be divided. */
export function Refusal({ label }: { label?: string }) {
  const text = useText()
  if (!label) return null
  return (
    <p role="alert" className="calculator-refusal">
      {text('electrical.calculators.notPositive', { field: text(label) })}
    </p>
  )
}
