/*
 * Lets the user choose a plane symbol, the system symbol that goes with it and the remaining
 * values of what is placed. The symbols are read from the library by the function handed in, so
 * the same panel serves supply and drainage. When they arrive, the choice made last is checked
 * against them; after that, choosing a plane symbol sets both identifiers in one change. A table
 * of usual values can be opened beside the panel to fill in the fields.
 */
import { Button } from 'antd'
import { useEffect } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { SymbolCards } from '#ui/libraries/SymbolCards.tsx'
import { type FixtureRow, valuesOfRow } from '../fixtures/fixtureTable.ts'
import { ChosenSymbol } from '../../../shared/symbols/ChosenSymbol.tsx'
import { LibraryFailure } from '../../../shared/symbols/LibraryFailure.tsx'
import { useLibrary } from '../../../shared/symbols/useLibrary.ts'
import { useOneBeside, useSymbolChooser } from '../../../shared/symbols/useSymbolChooser.ts'
import { type AttachmentSymbols, type ChosenSymbols, symbolsAtOpening } from './attachmentSymbols.ts'
import './attachments.css'

/**
 * The drawing is needed to read the symbols.
 */
export type PlacingInputs = DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>

/**
 * What differs between the panels built on this one; the rest comes from the fields handed in.
 */
interface Kind {
  /** Usual values. */
  rows: readonly FixtureRow[]
  /**
   * Given to useLibrary, which also offers the retry when reading fails.
   */
  read(drawing: DbDrawing): Promise<AttachmentSymbols>
}

/**
 * Pictures side by side in the cards of the plane symbols.
 */
const COLUMNS = 3

/** What is placed, chosen by its picture. The symbol for system diagrams comes with it and may be another one. */
export function PlacingPanel({ rows, read, ...inputs }: PlacingInputs & Kind) {
  const text = useText()
  const { dialogs } = useKit()
  const [values, change] = useParams(inputs)
  const { dialog, title, fields, drawing } = inputs
  const { found: symbols, hasFailed, retry } = useLibrary(drawing, read)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the symbols are there
  useEffect(() => {
    // Nothing is changed while the symbols are still being read, nor when the library has no plane
    // symbols, since symbolsAtOpening then returns undefined.
    const chosen = symbols && symbolsAtOpening(symbols, values as ChosenSymbols)
    if (chosen) change(chosen)
  }, [symbols])

  // Undefined as long as the chosen identifier is not among the plane symbols; the system symbols
  // on offer are then an empty list.
  const plane = symbols?.planes.find(({ id }) => id === values.symbolId)
  const askBeside = useOneBeside()
  // The symbol chooser and the table of fixtures are both opened through the same askBeside.
  const chooseSymbol = useSymbolChooser(askBeside)
  const chooseRow = () =>
    askBeside((closed) => {
      // The table stays under the control of askBeside: it is told when the table closes. A chosen
      // row only changes the values and doesn't report the table as closed.
      dialogs.showDialog('fixtureTable', { title, rows }, (event, row) => {
        if (event === 'closed') closed()
        else if (event === 'choose') change(valuesOfRow(row))
      })
      // Handed back so that askBeside can close the table itself.
      return () => dialogs.closeDialog('fixtureTable')
    })
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={264} saveOptions="placeAttachments">
      {hasFailed && <LibraryFailure retry={retry} />}
      {symbols && (
        <div className="attachment-symbols">
          <h4>{text('wsd.attachment.plane')}</h4>
          <SymbolCards
            label={text('wsd.attachment.plane')}
            items={symbols.planes}
            value={values.symbolId}
            columns={COLUMNS}
            onChange={(next) => change({ symbolId: next.id, sysId: symbols.systemOf(next, values.sysId) })}
          />
          <h4>{text('wsd.attachment.system')}</h4>
          <ChosenSymbol
            label={text('wsd.attachment.system')}
            symbols={plane ? symbols.offered(plane, values.sysId) : []}
            value={values.sysId}
            choose={chooseSymbol}
            onChange={({ id }) => change({ sysId: id })}
          />
        </div>
      )}
      <ParamFields fields={fields.filter(({ kind }) => kind !== 'symbol')} values={values} onChange={change} />
      <p>
        <Button size="small" onClick={chooseRow}>
          {text('wsd.fixture.choose')}
        </Button>
      </p>
    </DraggablePanel>
  )
}
