/*
 * Shows the chosen library symbol for the panels of this folder, or what stands in for it while
 * there is none. A failed library gives a retry, and one still being read gives nothing.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { PreviewItem } from '#database/library/symbolLibrary.ts'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import type { ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { ChosenSymbol } from '../../../shared/symbols/ChosenSymbol.tsx'
import { LibraryFailure } from '../../../shared/symbols/LibraryFailure.tsx'
import type { FromLibrary } from '../../../shared/symbols/useLibrary.ts'
import { useOneBeside, useSymbolChooser } from '../../../shared/symbols/useSymbolChooser.ts'

export type OutsideInputs = DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>

/**
 * The library is used for its failure and retry alone, so the type of its content does not matter;
 * the caller passes the fitting list as items.
 */
interface Props {
  items?: readonly PreviewItem[]
  library: FromLibrary<unknown>
  value?: string
  onChange(item: PreviewItem): void
}

/** The symbol that is placed; the others are shown beside the panel. */
export function LibrarySymbol({ items, library, value, onChange }: Props) {
  const text = useText()
  // Hooks must run in the same order on each render, so this stays above the early returns.
  const choose = useSymbolChooser(useOneBeside())
  if (library.hasFailed) return <LibraryFailure retry={library.retry} />
  if (!items) return null
  return (
    <ChosenSymbol label={text('wsd.valve.symbol')} symbols={items} value={value} choose={choose} onChange={onChange} />
  )
}
