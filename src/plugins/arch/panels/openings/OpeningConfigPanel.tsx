/*
 * Edits an opening that already stands in the drawing. The picture at the top is made from the
 * opening itself and the fields from the panel's values, so the picture follows once a change has
 * reached the opening. Beneath it comes the chooser for the kind of opening, and both the chooser
 * and the fields write through the same change function.
 */
import { useMemo } from 'react'
import { openingFolders } from '#common/protocol/library.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { SymbolLibraryBrowser } from '#ui/libraries/SymbolLibraryBrowser.tsx'
import type { OpeningKind } from '../../commands/openings/openingSettings.ts'
import type { DbCustomDoorWindow } from '../../objects/opening/opening.ts'
import { isBay, thicknessOf } from '../../objects/opening/openingProps.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { DoorCards } from './DoorCards.tsx'
import { HoleCards } from './HoleCards.tsx'
import { openingPicture } from './openingPicture.ts'
import './openings.css'

type Inputs = DialogContentProps<
  ParamPanelInputs & { drawing: DbDrawing; kind: OpeningKind; opening: DbCustomDoorWindow }
>

const SIZE = { width: 250, height: 130 }
/**
 * Used only for an opening without a host wall; otherwise the wall's own thickness counts.
 */
const USUAL_WALL = 200

/** As it stands in the drawing now. */
function pictureOf(opening: DbCustomDoorWindow): string {
  const { drawing, hostWall, customedProps } = opening
  const { symbolId, extractId, sx, sy, sz } = opening.attrs
  // The extractId is passed on only if the opening isn't anonymous; for an anonymous one the key
  // is absent and the picture rests on the symbol and the sizes.
  const block = opening.isAnonymous() ? {} : { extractId }
  // Only a missing sz becomes 1; a zero would be kept.
  const record = { ...block, symbolId, sx, sy, sz: sz ?? 1, customedProps }
  return openingPicture(drawing, record, hostWall ? thicknessOf(hostWall) : USUAL_WALL, SIZE)
}

/** The values of an opening that stands in the drawing, with the symbols that could take the place of its own. */
export default function OpeningConfigPanel(inputs: Inputs) {
  const text = useText()
  const [values, change] = useParams(inputs)
  // The opening may be destroyed while the panel is still open. The picture is then an empty
  // string, which also keeps the image element from being rendered, and the opening's attributes
  // aren't read.
  const { dialog, drawing, fields, title, kind, opening } = inputs
  // New values come back once the opening has them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the opening is the same object all the time
  const picture = useMemo(() => (opening.isDestroyed() ? '' : pictureOf(opening)), [opening, values])
  // At most one chooser appears, as the kinds exclude each other. A bay window has none, for its
  // look comes from no library symbol; the fields are there in every case.
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={280} saveOptions="openingPanel">
      {picture && <img className="opening-picture" src={picture} alt="" {...SIZE} draggable={false} />}
      {kind === doorWindowTypes.hole && (
        <HoleCards drawing={drawing} value={values.holeType} onChange={(holeType) => change({ holeType })} />
      )}
      {kind === doorWindowTypes.door && (
        <DoorCards drawing={drawing} value={values.symbolId} onChange={(symbolId) => change({ symbolId })} />
      )}
      {kind === doorWindowTypes.window && !isBay(values.specialDoor) && (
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
