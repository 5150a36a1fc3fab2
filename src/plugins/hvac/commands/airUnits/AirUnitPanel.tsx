/*
 * Shows the panel in which an air handling unit is put together from sections, with a live picture
 * of the result. The sections belong to the panel's parameters, whereas the chosen row, the
 * turning state and the measures for the next section are local state. Each button passes the
 * present table to a function that returns a changed one, and show() splits this again into local
 * state and parameters. Symbols that the drawing lacks are loaded in the background, after which
 * the picture is drawn again.
 */
import { Button } from 'antd'
import { useEffect, useMemo, useRef, useState } from 'react'
import type { ParamField } from '#common/program/paramFields.ts'
import { shownName } from '#common/storedNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { amount, symbolField } from '#plugins/shared/objects/fields.ts'
import { useEditor, useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ParamFields, type ParamPanelInputs, useParams } from '#ui/kit/dialogs/ParamPanel.tsx'
import { DlgKeyEnum, HavcFolderNameEnum, HvacType } from '../../names.ts'
import type { AirUnitSection } from '../../objects/airUnits/sections.ts'
import {
  addSection,
  deleteSection,
  MOST_SECTIONS,
  moveSection,
  reversed,
  runStraight,
  type SectionTable,
  scrollTo,
  turnBehind,
} from './sectionTable.ts'
import { type AirUnitValues, propsOf } from './unitParams.ts'
import './airUnitPanel.css'

/**
 * Shared by the preview, its frame and the image, so that the three agree.
 */
const SIZE = { width: 349, height: 158 }
/**
 * One constant list for a unit without sections. A new array on each render would count as a
 * change of rows and run the loading effect every time.
 */
const none: AirUnitSection[] = []

type Next = Pick<AirUnitSection, 'symbolId' | 'length' | 'width' | 'height'>
/**
 * Zero lies within these limits, so adding a section checks the measures once more.
 */
const size = { min: 0, max: 100_000, unit: 'mm' }
const nextFields: readonly ParamField<Next>[] = [
  symbolField('hvac', HavcFolderNameEnum.AirUnit),
  amount('length', 'word.length', size),
  amount('width', 'word.width', size),
  amount('height', 'word.height', size),
]
/**
 * No symbol is chosen at first, so the add button does nothing until the user picks one.
 */
const usual: Next = { symbolId: '', length: 1000, width: 1500, height: 1500 }

/** As it will stand in the drawing. */
function pictureOf(drawing: DbDrawing, values: AirUnitValues): string {
  // The mirror flag comes last and overrides what the values give, so the picture is never
  // mirrored.
  const customedProps = { ...propsOf(values), isMirror: false }
  const look = { parent_id: drawing.id, layerId: drawing.zeroLayer?.selId, color: '#ffffff' }
  const unit = drawing.createPreviewEntity(HvacType.AIR_UNIT, { ...look, customedProps })
  return drawPreview(drawing, [unit], SIZE)
}

/** Puts an air handling unit together, section by section beside its picture. */
export default function AirUnitPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const { dialog, title, fields, isEditMode } = inputs
  const text = useText()
  const { dialogs } = useKit()
  const editor = useEditor()
  const drawing = editor?.drawing
  const [values, change] = useParams(inputs)
  const rows: AirUnitSection[] = values.symbolData ?? none
  // Starts at the last section; without sections this is -1, which means that no row is chosen.
  const [place, setPlace] = useState(() => ({ active: rows.length - 1, isTurning: false }))
  const [next, setNext] = useState(usual)
  // Its value is of no interest. It only grows when symbols have arrived, to have the picture
  // drawn again.
  const [known, setKnown] = useState(0)
  const list = useRef<HTMLDivElement>(null)
  // An undo may have taken rows away.
  const active = Math.min(place.active, rows.length - 1)
  // With the chosen place at 4 and three rows left after an undo, the active row is 2. Without
  // rows it is -1, and turning is off whatever the state says.
  const table: SectionTable = { rows, active, isTurning: place.isTurning && active >= 0 }

  useEffect(() => {
    // Only symbols that the drawing doesn't have yet are asked for, so nothing is loaded when all
    // are known. A failed load is logged, and the panel goes on with the picture it has.
    const ids = rows.map(({ symbolId }) => symbolId).filter((id) => !drawing?.getSymbol(id))
    if (drawing && ids.length) loadSymbols(drawing, ids).then(() => setKnown((count) => count + 1), console.warn)
  }, [drawing, rows])
  // biome-ignore lint/correctness/useExhaustiveDependencies: symbols that have come show as well
  const picture = useMemo(
    () => (drawing && rows.length ? pictureOf(drawing, values as AirUnitValues) : ''),
    [drawing, values, known],
  )
  useEffect(() => {
    // Brings the active row into view, also when a button and not a click in the list has moved
    // it.
    if (list.current) list.current.scrollTop = scrollTo(active)
  }, [active])

  const show = (changed: SectionTable | undefined) => {
    // Moving a section gives nothing when it can't go further. The same result disables the up and
    // down buttons.
    if (!changed) return
    setPlace({ active: changed.active, isTurning: changed.isTurning })
    change({ symbolData: changed.rows })
  }
  const add = () => {
    // The limit is tested before anything else, so a full unit shows the message whatever is
    // entered for the next section.
    if (rows.length >= MOST_SECTIONS) {
      dialogs.showDialog('confirm-dialog', {
        ...{ icon: 'Warning', title: 'VelmoraCAD', message: text('hvac.airUnit.maxUnits30') },
        footer: [{ mode: 'confirm', intlId: 'noun.dialog.confirm' }],
      })
      return
    }
    // Nothing is found while no symbol is chosen or the drawing doesn't have it yet. The section
    // isn't added then, nor with a measure of zero.
    const name = drawing?.getSymbol(next.symbolId)?.attrs.description as string | undefined
    // It is written into the drawing, in the language of whoever draws.
    if (name && next.length && next.width && next.height) show(addSection(table, { name: shownName(name), ...next }))
  }
  /** Out of what is drawn. Afterwards the unit goes on where it was. */
  const makeSection = () =>
    editor?.triggerCmd(DlgKeyEnum.HVAC_MAKE_DEVICE, { kind: HavcFolderNameEnum.AirUnit, next: DlgKeyEnum.AirDuct })
  // The name is also the end of the message key, so a new tool needs a text under hvac.airUnit.
  const tool = (name: string, isOff: boolean, act: () => void) => (
    <Button size="small" disabled={isOff} onClick={act}>
      {text(`hvac.airUnit.${name}`)}
    </Button>
  )
  // Running straight makes sense only when some section is a turning point; otherwise its button
  // is off.
  const isTurned = rows.some(({ isTurnPoint }) => isTurnPoint)
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={60} width={381} saveOptions="airUnitPanel">
      <div className="air-unit-picture" style={SIZE}>
        {picture && <img src={picture} alt="" {...SIZE} draggable={false} />}
      </div>
      <div className="air-unit-rows" ref={list}>
        {rows.map(({ number, name, length, width, height, isTurnPoint }, i) => (
          <button
            key={number}
            type="button"
            aria-current={i === active}
            aria-pressed={isTurnPoint}
            onClick={() => show(turnBehind(table, i))}
          >
            <span>{number}</span>
            <span>{shownName(name)}</span>
            <span>{`${length} × ${width} × ${height}`}</span>
          </button>
        ))}
      </div>
      <div className="air-unit-tools">
        {tool('add', false, add)}
        {tool('delete', !rows.length, () => show(deleteSection(table)))}
        {tool('up', !moveSection(table, -1), () => show(moveSection(table, -1)))}
        {tool('down', !moveSection(table, 1), () => show(moveSection(table, 1)))}
        {tool('reverse', rows.length < 2, () => show(reversed(table)))}
        {tool('straight', !isTurned, () => show(runStraight(table)))}
      </div>
      <div className="air-unit-next">
        <ParamFields fields={nextFields} values={next} onChange={(given) => setNext({ ...next, ...given })} />
        {!isEditMode && (
          <Button size="small" onClick={makeSection}>
            {text('hvac.airUnit.make')}
          </Button>
        )}
      </div>
      <ParamFields fields={fields} values={values} onChange={change} />
    </DraggablePanel>
  )
}
