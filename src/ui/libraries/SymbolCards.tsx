import { shownName } from '#common/storedNames.ts'
import type { PreviewItem } from '#database/library/symbolLibrary.ts'
import { useText } from '../kit/context.ts'
import { Picture } from './Picture.tsx'

interface Props {
  label: string
  items: readonly PreviewItem[]
  value?: string
  /** How many stand side by side. */
  columns?: number
  /** Blocks of the drawing are called as their names are typed. */
  areBlocks?: boolean
  onChange(item: PreviewItem): void
  /** After a double click. */
  onConfirm?(item: PreviewItem): void
}

/** Symbols as pictures, of which one is chosen. */
export function SymbolCards({ label, items, value, columns = 4, areBlocks, onChange, onConfirm }: Props) {
  const text = useText()
  const nameOf = ({ description = '' }: PreviewItem) => (areBlocks ? description : shownName(description))
  if (!items.length) return <p className="symbol-none">{text('symbolLibrary.none')}</p>
  return (
    <div
      className="symbol-cards"
      role="listbox"
      aria-label={label}
      style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
    >
      {items.map((item) => (
        <button
          key={item.id}
          type="button"
          role="option"
          aria-selected={item.id === value}
          title={[nameOf(item), item.remark].filter(Boolean).join('\n')}
          // The one that was chosen last time is in sight.
          ref={item.id === value ? (card) => card?.scrollIntoView({ block: 'nearest' }) : undefined}
          onClick={() => onChange(item)}
          onDoubleClick={() => onConfirm?.(item)}
        >
          <Picture draw={() => item.preview} />
          <span>{nameOf(item)}</span>
        </button>
      ))}
    </div>
  )
}
