/*
 * Shows the plan symbols of sprinklers as cards above the fields of the command that opened the
 * panel. Once the library is read, the symbols chosen last are checked against it. Later changes
 * to the fields pass through one function, which adds what follows from them: spacings from a
 * hazard level, symbols from a kind. Choosing a card sets the plan symbol alone.
 */
import { useEffect, useEffectEvent, useMemo } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getSymbolPreview } from '#database/library/symbolLibrary.ts'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { SymbolCards } from '#ui/libraries/SymbolCards.tsx'
import { kindOptions, type NozzleSymbols, readSymbols } from '../fixtures/NozzlePanel.tsx'
import { LibraryFailure } from '../../../shared/symbols/LibraryFailure.tsx'
import { useLibrary } from '../../../shared/symbols/useLibrary.ts'
import { knownSymbols, type NozzleParams, onChangeWarn, symbolsOfKind } from './nozzleRecord.ts'
import './placeNozzle.css'

/** The sprinklers that a command places: their kind with its symbols, and how they are arranged. */
export default function PlaceNozzlePanel(inputs: DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>) {
  const text = useText()
  const [values, change] = useParams(inputs)
  const { dialog, title, fields, drawing } = inputs
  const { found: symbols, hasFailed, retry } = useLibrary(drawing, readSymbols)
  // As an effect event it sees the current values without being a dependency, so the effect below
  // runs when the symbols change and not at each typed value.
  const begin = useEffectEvent((read: NozzleSymbols) => change(knownSymbols(values as NozzleParams, read)))
  useEffect(() => {
    if (symbols) begin(symbols)
  }, [symbols])

  // Previews are requested again only when the symbols or the drawing change, not at each render.
  const cards = useMemo(
    () => symbols?.plan.map((one) => ({ ...one, preview: getSymbolPreview(drawing, one.id) })),
    [symbols, drawing],
  )
  const take = (changes: Record<string, any>) => {
    // After a failed read there is nothing to look the new kind up in, so the symbols stay as they
    // are.
    const isOther = 'kind' in changes && !hasFailed
    // The symbols are spread last and so win over the changes. When the kind hasn't changed, false
    // is spread, which adds nothing.
    change({ ...onChangeWarn(changes), ...(isOther && symbolsOfKind(changes.kind, symbols)) })
  }
  // The options of the kind are put in here because they are built with the text function, which
  // only a component can get from its context.
  const shown = fields.map((field) => (field.field === 'kind' ? { ...field, options: kindOptions(text) } : field))
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={300} saveOptions="placeNozzle">
      <div className="place-nozzle">
        {hasFailed && <LibraryFailure retry={retry} />}
        {symbols && (
          <SymbolCards
            label={text('wsd.valve.symbol')}
            items={cards ?? []}
            value={values.symbolId}
            columns={3}
            onChange={({ id }) => change({ symbolId: id })}
          />
        )}
        <ParamFields fields={shown} values={values} onChange={take} />
      </div>
    </DraggablePanel>
  )
}
