import type { MouseEvent } from 'react'
import { useRef } from 'react'
import { shownName } from '#common/storedNames.ts'
import type { PreviewItem } from '#database/library/symbolLibrary.ts'
import { useText } from '#ui/kit/context.ts'
import { Picture } from '#ui/libraries/Picture.tsx'
import type { ChooseSymbol } from './useSymbolChooser.ts'
import './chosenSymbol.css'

export const CHOOSER_WIDTH = 360
const GAP = 8

interface Props {
  label: string
  /** Those that may take its place. */
  symbols: readonly PreviewItem[]
  value?: string
  choose: ChooseSymbol
  onChange(symbol: PreviewItem): void
}

/** At the right of the panel that asks, or at its left where the page ends. */
function placeBeside(element: Element): { left: number; top: number } {
  const { left, right, top } = (element.closest('.floating-panel') ?? element).getBoundingClientRect()
  const isRoom = right + GAP + CHOOSER_WIDTH <= document.documentElement.clientWidth
  return { left: isRoom ? right + GAP : Math.max(0, left - GAP - CHOOSER_WIDTH), top }
}

/** The chosen symbol. A click on it shows the others. */
export function ChosenSymbol({ label, symbols, value, choose, onChange }: Props) {
  const text = useText()
  // The values of the panel may change while the others are shown.
  const latest = useRef(onChange)
  latest.current = onChange
  if (!symbols.length) return <p className="symbol-none">{text('symbolLibrary.none')}</p>
  const currentSymbol = symbols.find(({ id }) => id === value)
  const open = ({ currentTarget }: MouseEvent) =>
    choose({ symbols, currentSymbol, loading: false, ...placeBeside(currentTarget) }, (symbol) =>
      latest.current(symbol),
    )
  return (
    <button
      type="button"
      className="chosen-symbol"
      aria-haspopup="listbox"
      aria-label={currentSymbol ? `${label}: ${shownName(currentSymbol.description ?? '')}` : label}
      disabled={symbols.every((symbol) => symbol === currentSymbol)}
      onClick={open}
    >
      {/* A picture is drawn once. */}
      <Picture key={currentSymbol?.id} draw={() => currentSymbol?.preview} />
      <span>{shownName(currentSymbol?.description ?? '…')}</span>
    </button>
  )
}
