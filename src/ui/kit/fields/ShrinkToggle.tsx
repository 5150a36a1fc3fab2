import { useState } from 'react'
import { Icon } from './Icon.tsx'

interface Props {
  /** What it folds away, for those who can't see it. */
  label: string
  /** Whether it begins shrunk. */
  shrinkOrUnfold?: boolean
  onToggle(isShrunk: boolean): void
}

/** Folds a column at the left away, and back. */
export function ShrinkToggle({ label, shrinkOrUnfold = false, onToggle }: Props) {
  const [isShrunk, setIsShrunk] = useState(shrinkOrUnfold)
  return (
    <button
      type="button"
      className={`shrink-toggle ${isShrunk ? 'shrunk' : ''}`}
      aria-label={label}
      aria-expanded={!isShrunk}
      title={label}
      onClick={() => {
        setIsShrunk(!isShrunk)
        onToggle(!isShrunk)
      }}
    >
      <Icon name="right" size={16} />
    </button>
  )
}
