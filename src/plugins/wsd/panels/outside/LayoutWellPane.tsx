/*
 * Shows the panel for placing wells and opens it with a symbol that the library really has. When
 * the symbols arrive, firstWell settles the id; later picks go through pick, which also writes the
 * module-wide default that the next opening starts from.
 */
import { useEffect } from 'react'
import { useText } from '#ui/kit/context.ts'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { useLibrary } from '../../../shared/symbols/useLibrary.ts'
import { LibrarySymbol, type OutsideInputs } from './LibrarySymbol.tsx'
import { defaultlayoutWellData, firstWell } from './layoutRules.ts'
import { wellSymbols } from './symbols.ts'

/** The wells to place. */
export default function LayoutWellPane(inputs: OutsideInputs) {
  const text = useText()
  const [values, change] = useParams(inputs)
  const { dialog, title, fields, drawing } = inputs
  const library = useLibrary(drawing, wellSymbols)
  const { found } = library
  // biome-ignore lint/correctness/useExhaustiveDependencies: once the symbols are there
  useEffect(() => {
    // With || an empty symbolId also falls back to the remembered one, which ?? would let through.
    if (found) change({ symbolId: firstWell(found, values.symbolId || defaultlayoutWellData.symbolId) })
  }, [found])
  const pick = ({ id }: { id: string }) => {
    // This outlives the panel, since the object belongs to the module and not to the component's
    // state.
    defaultlayoutWellData.symbolId = id
    change({ symbolId: id })
  }
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={300} saveOptions="commandPanel">
      <LibrarySymbol items={found} library={library} value={values.symbolId} onChange={pick} />
      <ParamFields fields={fields} values={values} onChange={change} />
    </DraggablePanel>
  )
}
