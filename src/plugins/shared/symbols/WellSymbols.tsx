/*
 * Shows the given symbols as cards in a draggable panel, with the current one marked by its id. A
 * picked symbol leaves both as an event and as the value with which the dialog closes.
 */
import { Spin } from 'antd'
import type { PreviewItem } from '#database/library/symbolLibrary.ts'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { SymbolCards } from '#ui/libraries/SymbolCards.tsx'
import { CHOOSER_WIDTH } from './ChosenSymbol.tsx'
import type { WellSymbolsInputs } from './useSymbolChooser.ts'

/** A click takes a symbol and ends the choice. */
export default function WellSymbols(inputs: DialogContentProps<WellSymbolsInputs>) {
  const text = useText()
  const { dialog, symbols, currentSymbol, loading = false, left = 360, top = 100 } = inputs
  const pick = (symbol: PreviewItem) => {
    // The event goes out before the dialog is closed. `useSymbolChooser` passes over it and waits
    // for 'closed', so the symbol has to be given to `close` as well.
    dialog.emit('selectSymbol', symbol)
    dialog.close(symbol)
  }
  return (
    <DraggablePanel
      // Left by its cross it answers nothing.
      dialog={{ emit: dialog.emit, close: () => dialog.close() }}
      title={text('symbolLibrary.symbols')}
      left={left}
      top={top}
      width={CHOOSER_WIDTH}
    >
      <Spin spinning={loading}>
        <SymbolCards
          label={text('symbolLibrary.symbols')}
          items={symbols}
          value={currentSymbol?.id}
          columns={4}
          onChange={pick}
        />
      </Spin>
    </DraggablePanel>
  )
}
