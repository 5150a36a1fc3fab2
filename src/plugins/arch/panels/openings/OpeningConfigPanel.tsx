import { openingFolders } from '#common/protocol/library.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/ParamPanel.tsx'
import { SymbolLibraryBrowser } from '#ui/libraries/SymbolLibraryBrowser.tsx'
import type { OpeningKind } from '../../commands/openings/openingSettings.ts'
import { isBay } from '../../objects/opening/openingProps.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import './openings.css'

type Inputs = DialogContentProps<ParamPanelInputs & { drawing: DbDrawing; kind: OpeningKind }>

/** The values of an opening that stands in the drawing, with the symbols that could take the place of its own. */
export default function OpeningConfigPanel(inputs: Inputs) {
  const text = useText()
  const [values, change] = useParams(inputs)
  const { dialog, drawing, fields, title, kind } = inputs
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={280} saveOptions="openingPanel">
      {kind !== doorWindowTypes.hole && !isBay(values.specialDoor) && (
        <SymbolLibraryBrowser
          drawing={drawing}
          major="arch"
          folder={openingFolders[kind]}
          value={values.symbolId || undefined}
          onChange={({ id }) => change({ symbolId: id })}
        />
      )}
      <ParamFields fields={fields} values={values} onChange={change} />
    </DraggablePanel>
  )
}
