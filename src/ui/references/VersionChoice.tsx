/*
 * Lists the current drawing and its versions, lets the user pick one, and hands the choice to
 * whoever opened the dialog. The versions arrive after the first render, so the list starts with
 * the current drawing alone. Picking a row changes local state; a footer button then reports it,
 * with a flag that says whether to compare first.
 */
import { useEffect, useState } from 'react'
import type { VersionRecord } from '#common/protocol/versions.ts'
import { usePage, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import type { VersionChoiceInputs } from './keys.ts'
import './references.css'

/** Which version of its drawing a reference shows. One can look at the differences first. */
export default function VersionChoice(props: DialogContentProps<VersionChoiceInputs>) {
  const { dialog, drawingId, source } = props
  const text = useText()
  const { app } = usePage()
  const [versions, setVersions] = useState<VersionRecord[]>([])
  // Starts at what the reference shows now, so the footer offers just cancel until another row is
  // picked.
  const [chosen, setChosen] = useState(drawingId)
  useEffect(() => {
    // A failed request leaves the list with the row of the current drawing.
    app.apiService.getVersions(source).then(setVersions, () => setVersions([]))
  }, [app, source])

  // The first row carries the id of the source itself, so choosing it takes the reference back
  // from a version to the drawing as it is now.
  const rows = [
    { id: source, name: text('noun.version.current'), description: '' },
    ...versions.map(({ versionDrawingId, name = '', description }) => ({ id: versionDrawingId, name, description })),
  ]
  const take = (isCompared: boolean) => {
    dialog.emit('confirm', { drawingId: chosen, isCompared })
    dialog.close()
  }
  // With 'v2' in use, picking 'v3' adds the compare and use buttons; picking 'v2' again takes them
  // away.
  const isOther = chosen !== drawingId
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'noun.externalReference.versions' }}
      footer={
        isOther
          ? [
              'cancel',
              { intlId: 'noun.externalReference.compare', handle: () => take(true) },
              { intlId: 'noun.externalReference.use', type: 'primary', handle: () => take(false) },
            ]
          : ['cancel']
      }
      width={400}
    >
      <div className="drawing-choice" role="listbox" aria-label={text('noun.externalReference.versions')}>
        {rows.map(({ id, name, description }) => (
          <button key={id} type="button" role="option" aria-selected={id === chosen} onClick={() => setChosen(id)}>
            {name} {id === drawingId && <small>({text('noun.externalReference.inUse')})</small>}{' '}
            <small>{description}</small>
          </button>
        ))}
      </div>
    </DialogFrame>
  )
}
