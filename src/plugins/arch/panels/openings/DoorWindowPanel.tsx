/*
 * Sets what will be put into walls: the kind of opening, its look and its measures. All values
 * live in useParams, and the kind decides which chooser stands above the fields: drawn cards for
 * holes, a picture for bay windows, the symbol library for the rest. Changes from the fields pass
 * a check of the leaf widths first, while those from the choosers go straight to the values.
 */
import { Segmented } from 'antd'
import { useMemo } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { openingFolders } from '#common/protocol/library.ts'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { SymbolLibraryBrowser } from '#ui/libraries/SymbolLibraryBrowser.tsx'
import { isBay } from '../../objects/opening/openingProps.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import {
  leavesWithin,
  type OpeningKind,
  openingKinds,
  openingRecord,
  type OpeningSettings,
  specialOf,
  widthOf,
} from '../../commands/openings/openingSettings.ts'
import { HoleCards } from './HoleCards.tsx'
import { openingPicture } from './openingPicture.ts'
import './openings.css'

type Inputs = DialogContentProps<ParamPanelInputs & { drawing: DbDrawing }>

const { hole } = doorWindowTypes

const BAY = { width: 250, height: 120 }
/**
 * The settings belong to no wall yet, so the picture assumes this thickness, both for the
 * opening's record and for the wall drawn beside it.
 */
const USUAL_WALL = 200

/** Bay windows are made by the program, in every width. */
function BayPicture({ drawing, settings }: { drawing: DbDrawing; settings: OpeningSettings }) {
  // Drawn anew only when the drawing or the settings object changes, not at every render.
  const source = useMemo(
    () => openingPicture(drawing, openingRecord(settings, widthOf(settings), USUAL_WALL), USUAL_WALL, BAY),
    [drawing, settings],
  )
  return <img className="opening-picture" src={source} alt="" {...BAY} draggable={false} />
}

/** What is put into walls, and how: symbols come from the library, holes are drawn by the program. */
export default function DoorWindowPanel(inputs: Inputs) {
  const text = useText()
  const { dialogs } = useKit()
  const { drawing } = inputs
  const [values, change] = useParams(inputs)
  const settings = values as OpeningSettings
  const { kind } = settings
  // The name is put together from the kind, and the cast covers doors and windows only. That
  // suffices because the field is read and written in the library branch alone, which a hole never
  // reaches.
  const symbolField = `${kind}Symbol` as 'doorSymbol' | 'windowSymbol'
  const changeChecked = (changes: Partial<OpeningSettings>) => {
    // A leaf width that isn't among the changes counts as 0, so changes of other fields pass as
    // long as the door width is positive.
    const { mainDoorWidth = 0, openFanWidth = 0 } = changes
    // A leaf must be narrower than the whole door. With a door width of 1500, a main leaf of 900
    // is accepted; 1500 is refused with an alert and the values stay as they were.
    if (Math.max(mainDoorWidth, openFanWidth) < settings.doorWidth) change(changes)
    else dialogs.showDialog('alert-dialog', { message: text('arch.opening.leafTooWide') })
  }
  // Holes are tested before bay windows, and the library is what remains. Its key is the kind, so
  // switching between door and window mounts a new browser instead of carrying the old one's state
  // into another folder. The fields get their values through leavesWithin, not straight from the
  // settings.
  return (
    <DraggablePanel
      dialog={inputs.dialog}
      title={text(inputs.title)}
      left={48}
      top={100}
      width={280}
      saveOptions="doorWindowPanel"
    >
      <div className="opening-kinds">
        <Segmented<OpeningKind>
          block
          size="small"
          aria-label={text('arch.opening.kind')}
          value={kind}
          options={openingKinds.map((value) => ({ value, label: text(`arch.opening.${value}`) }))}
          onChange={(value) => change({ kind: value })}
        />
      </div>
      {kind === hole ? (
        <HoleCards drawing={drawing} value={settings.holeType} onChange={(holeType) => change({ holeType })} />
      ) : isBay(specialOf(settings)) ? (
        <BayPicture drawing={drawing} settings={settings} />
      ) : (
        <SymbolLibraryBrowser
          key={kind}
          drawing={drawing}
          major="arch"
          folder={openingFolders[kind]}
          value={settings[symbolField] || undefined}
          onChange={({ id }) => change({ [symbolField]: id })}
        />
      )}
      <ParamFields fields={inputs.fields} values={leavesWithin(settings)} onChange={changeChecked} />
    </DraggablePanel>
  )
}
