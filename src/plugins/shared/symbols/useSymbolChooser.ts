import { useCallback, useEffect, useRef } from 'react'
import type { PreviewItem } from '#database/library/symbolLibrary.ts'
import { useKit } from '#ui/kit/context.ts'

export const WELL_SYMBOLS = 'well-symbols'

/** It answers with the picked symbol, or with nothing when it is closed. */
export interface WellSymbolsInputs {
  symbols: readonly PreviewItem[]
  /** The one shown as chosen. */
  currentSymbol?: PreviewItem
  loading?: boolean
  /** A place beside the panel that asks. */
  left?: number
  top?: number
  onSelectSymbol?(symbol: PreviewItem): void
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    [WELL_SYMBOLS]: WellSymbolsInputs
  }
}

/** Answers a function by which the panel is closed again. */
export type OpenBeside = (closed: () => void) => () => void

/** A panel asks for one thing at a time, and what it asks beside itself goes with it. */
export function useOneBeside(): (open: OpenBeside) => void {
  const close = useRef<() => void>(undefined)
  useEffect(() => () => close.current?.(), [])
  return useCallback((open) => {
    if (close.current) return
    let isClosed = false
    const closing = open(() => {
      isClosed = true
      close.current = undefined
    })
    if (!isClosed) close.current = closing
  }, [])
}

export type ChooseSymbol = (
  inputs: Omit<WellSymbolsInputs, 'onSelectSymbol'>,
  picked: (symbol: PreviewItem) => void,
) => void

export function useSymbolChooser(askBeside: (open: OpenBeside) => void): ChooseSymbol {
  const { dialogs } = useKit()
  return (inputs, picked) =>
    askBeside((closed) => {
      dialogs.showPanel(WELL_SYMBOLS, inputs, (event, symbol?: PreviewItem) => {
        if (event !== 'closed') return
        closed()
        if (symbol) picked(symbol)
      })
      return () => dialogs.closePanel(WELL_SYMBOLS)
    })
}
