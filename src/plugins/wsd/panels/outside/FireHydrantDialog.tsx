/*
 * Shows the panel for placing fire hydrants and keeps its record consistent as symbol and cabinet
 * change. Symbols reach the record through recordOf, both when the library arrives and when the
 * user picks one. Field edits pass through changeCabinet first, so choosing 700×200 also sets
 * width 700 and height 200, while typing a width empties the size.
 */
import { useEffect } from 'react'
import type { PreviewItem } from '#database/library/symbolLibrary.ts'
import { useText } from '#ui/kit/context.ts'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { useLibrary } from '../../../shared/symbols/useLibrary.ts'
import { LibrarySymbol, type OutsideInputs } from './LibrarySymbol.tsx'
import { changeCabinet } from './layoutRules.ts'
import { hydrantSymbols } from './symbols.ts'

/** The record keeps what the symbol is, and not its picture. */
const recordOf = (item?: PreviewItem) => item && { id: item.id, description: item.description }

/** The fire hydrants to place. */
export default function FireHydrantDialog(inputs: OutsideInputs) {
  const text = useText()
  const [values, change] = useParams(inputs)
  const { dialog, title, fields, drawing } = inputs
  const library = useLibrary(drawing, hydrantSymbols)
  const { found } = library
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the symbols are there
  useEffect(() => {
    // The stored symbol is looked up again by id, and the first one replaces it when the library
    // lacks it. An empty library leaves the symbol undefined.
    if (found) change({ symbol: recordOf(found.find(({ id }) => id === values.symbol?.id) ?? found[0]) })
  }, [found])
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={300} saveOptions="commandPanel">
      <LibrarySymbol
        items={found}
        library={library}
        value={values.symbol?.id}
        onChange={(item) => change({ symbol: recordOf(item) })}
      />
      <ParamFields fields={fields} values={values} onChange={(changes) => change(changeCabinet(changes))} />
    </DraggablePanel>
  )
}
