/*
 * Previews a drawing that is about to be referenced and collects its scale, opacity and type. One
 * effect asks for the thumbnail and loads the drawing itself at the same time; the loaded objects
 * give the real picture, and the units of both drawings give the proposed scale. Confirming passes
 * the settings on to placeReference.
 */
import { Radio } from 'antd'
import { useEffect, useState } from 'react'
import { convertUnits, UnitsEnum } from '#common/numbers/linearUnits.ts'
import { pictureAddress } from '#common/protocol/pictures.ts'
import { loadReferenced, referencesOf } from '#commands/reference/names.ts'
import { tell, UserError } from '#common/program/notify.ts'
import { usePage, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { PlainNumberField } from '../fields/NumberFields.tsx'
import type { InsertInputs } from './keys.ts'
import { placeReference } from './manager.ts'
import { DbExternalReferenceOpacity } from './referenceRows.ts'
import './references.css'

/** Drawn twice as large as it is shown, so that lines stay thin. */
const PICTURE = { width: 650, height: 380 }

/** What the drawing looks like, and how it is to be shown in this one. */
export default function InsertReferenceDialog({ dialog, drawingId, name, replaces }: DialogContentProps<InsertInputs>) {
  const text = useText()
  const { app } = usePage()
  // Kept from the first render, so the reference goes into the drawing for which the dialog was
  // opened, even if app.editor changes later.
  const [editor] = useState(() => app.editor)
  const [picture, setPicture] = useState<string>()
  const [thumbnail, setThumbnail] = useState<string>()
  const [scale, setScale] = useState(1)
  const [opacity, setOpacity] = useState<number>(DbExternalReferenceOpacity.DEFAULT)
  const [isOverlaid, setOverlaid] = useState(false)

  useEffect(() => {
    if (!editor) return
    const { drawing, drawingView } = editor
    // A drawing without the variable counts as millimetres. A stored 0 is kept, as ?? replaces
    // only null and undefined.
    const units = (variables: { insertUnits?: number }) => variables.insertUnits ?? UnitsEnum.Millimeters
    const load = async () => {
      // Both are needed before anything is set, and neither depends on the other, so they are
      // loaded side by side.
      const [shown, variables] = await Promise.all([
        loadReferenced(drawing, drawingId),
        app.apiService.getDrawingAttr(drawingId, 'systemVariable'),
      ])
      const [from, to] = [units(variables), units(drawing.systemVariable)]
      // With 0 on either side there is nothing to convert and the scale stays 1. Otherwise it is
      // one unit of the referenced drawing in units of this one: metres into millimetres propose
      // 1000.
      if (from && to) setScale(convertUnits(1, from, to))
      setPicture(drawingView.modelsToImage(shown.entities(), PICTURE.width, PICTURE.height))
      const others = [...(referencesOf(drawing)?.externalReferenceDrawing ?? [])]
      // The same drawing, and the one being replaced, may bear the name; only a third one brings
      // the warning. It doesn't stop the insertion.
      if (others.some(([id, other]) => id !== drawingId && id !== replaces && other.attrs.name === name))
        tell('noun.externalReference.sameName', { name }, 'warning')
    }
    // Known at once; what it shows now comes when its objects are here.
    app.apiService
      .getDrawingThumbnail(drawingId)
      .then(({ data }) => data.path && setThumbnail(pictureAddress(data.path)))
      .catch((error) => console.warn(error))
    // A UserError carries a message for the user, anything else goes to the console. The dialog
    // closes in both cases, since without the loaded drawing nothing could be confirmed.
    load().catch((error) => {
      if (error instanceof UserError) tell(error.messageId, error.values, 'error')
      else console.error(error)
      dialog.close()
    })
  }, [app, editor, drawingId, name, replaces, dialog])

  const place = (): boolean => {
    // The picture doubles as the sign that the drawing has been loaded. While only the thumbnail
    // is shown, confirming does nothing.
    if (!editor || !picture || !scale) return false
    // One factor for all three axes, so the reference keeps its proportions.
    const props = { drawingId, isOverlaid, replaces, opacity, scale: { x: scale, y: scale, z: scale } }
    // The dialog has to be away when the place is picked.
    setTimeout(() => placeReference(editor, props))
    return true
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ title: name }}
      footer={['cancel', 'confirm']}
      width={350}
      clickEvent={(mode) => mode !== 'confirm' || place()}
    >
      <div className="reference-picture">{(picture ?? thumbnail) && <img src={picture ?? thumbnail} alt={name} />}</div>
      <div className="place-form">
        <label htmlFor="reference-scale">{text('noun.externalReference.scale')}</label>
        <PlainNumberField id="reference-scale" value={scale} onChange={(value) => value && setScale(value)} />
        <label htmlFor="reference-opacity">{text('noun.externalReference.opacity')}</label>
        <PlainNumberField
          id="reference-opacity"
          value={opacity}
          onChange={(value) => setOpacity(Math.min(DbExternalReferenceOpacity.MAX, Math.max(0, Math.round(value))))}
        />
        <span>{text('noun.externalReference.type')}</span>
        <Radio.Group value={isOverlaid} onChange={(event) => setOverlaid(event.target.value)}>
          <Radio value={false}>{text('noun.externalReference.attached')}</Radio>
          <Radio value={true}>{text('noun.externalReference.overlaid')}</Radio>
        </Radio.Group>
      </div>
    </DialogFrame>
  )
}
