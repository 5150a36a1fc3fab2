import { useEffect, useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { PreviewItem } from '#database/library/symbolLibrary.ts'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import type { ParamPanelInputs } from '#ui/kit/ParamPanel.tsx'
import { ChosenSymbol } from '../symbols/ChosenSymbol.tsx'
import { useOneBeside, useSymbolChooser } from '../symbols/useSymbolChooser.ts'

export type OutsideInputs = DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>

/** What the library has; nothing until it has answered. */
export function useLibrary<T>(drawing: DbDrawing, read: (drawing: DbDrawing) => Promise<T>) {
  const [state, setState] = useState<{ found?: T; hasFailed?: boolean }>({})
  useEffect(() => {
    let isOpen = true
    read(drawing).then(
      (found) => isOpen && setState({ found }),
      (error) => {
        console.warn('The symbols could not be read', error)
        if (isOpen) setState({ hasFailed: true })
      },
    )
    return () => {
      isOpen = false
    }
  }, [drawing, read])
  return state
}

interface Props {
  items?: readonly PreviewItem[]
  hasFailed?: boolean
  value?: string
  onChange(item: PreviewItem): void
}

/** The symbol that is placed; the others are shown beside the panel. */
export function LibrarySymbol({ items, hasFailed, value, onChange }: Props) {
  const text = useText()
  const choose = useSymbolChooser(useOneBeside())
  if (hasFailed) return <p className="symbol-none">{text('symbolLibrary.failed')}</p>
  if (!items) return null
  return (
    <ChosenSymbol label={text('wsd.valve.symbol')} symbols={items} value={value} choose={choose} onChange={onChange} />
  )
}
