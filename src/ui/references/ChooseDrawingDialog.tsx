/*
 * Lets the user choose an existing drawing, or name a new one and choose its project; a proposed
 * name in the inputs decides which. An effect loads the rows, drawings or own projects, and each
 * render narrows the drawings by the search word and the hidden ids. confirm checks the choice,
 * sends it out with the 'confirm' event and closes the dialog.
 */
import { Input, Select } from 'antd'
import { useEffect, useState } from 'react'
import { pictureAddress } from '#common/protocol/pictures.ts'
import { projectEndpoints } from '#common/protocol/projects.ts'
import { usePage, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import type { ChoiceInputs } from './choice.ts'
import './references.css'

interface Row {
  id: string
  name: string
  thumbnailPath?: string
}

/** One of the drawings that the user may open, or a name and a project for a new one. */
export default function ChooseDrawingDialog(props: DialogContentProps<ChoiceInputs>) {
  const { dialog, titleIntlId, name: proposed, hidden = [] } = props
  const text = useText()
  const { app } = usePage()
  // Tested against undefined, so that an empty proposed name still asks for a name and a project.
  const isPlace = proposed !== undefined
  // Undefined until the answer is here, which keeps the "no drawing" line from showing while the
  // list loads.
  const [rows, setRows] = useState<Row[]>()
  const [wanted, setWanted] = useState('')
  const [chosen, setChosen] = useState('')
  const [name, setName] = useState(proposed ?? '')

  useEffect(() => {
    const { apiService, options } = app
    const asked: Promise<Row[]> = isPlace
      ? apiService.http
          .call(projectEndpoints.ownProjects, { path: { account: options.user.account } })
          .then(({ result }) => result.items)
      : apiService.getDrawings()
    // A failed request ends as an empty list, so the dialog doesn't wait forever.
    asked.then(
      (found) => {
        setRows(found)
        // The first project is chosen beforehand, so that a name is all the user has to give.
        if (isPlace) setChosen(found[0]?.id ?? '')
      },
      // The server's refusal was told already.
      () => setRows([]),
    )
  }, [app, isPlace])

  const word = wanted.trim().toLocaleLowerCase()
  // An empty word is part of every name, so without a search all rows but the hidden ones stay.
  const found = (rows ?? []).filter((row) => !hidden.includes(row.id) && row.name.toLocaleLowerCase().includes(word))
  // Enter and a double click pass the id themselves, as the state may not hold it yet. They bypass
  // the footer too, which is why the dialog is closed here and the result is false even after
  // success.
  const confirm = (id = chosen): boolean => {
    // The chosen drawing must still be in the narrowed list: with "Plan A" chosen and "roof"
    // typed, found lacks it and nothing is confirmed.
    if (isPlace ? !name.trim() : !found.some((row) => row.id === id)) return false
    const drawingName = found.find((row) => row.id === id)?.name ?? ''
    dialog.emit('confirm', isPlace ? { projectId: id, name: name.trim() } : { drawingId: id, name: drawingName })
    dialog.close()
    return false
  }

  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId }}
      footer={['cancel', 'confirm']}
      width={400}
      clickEvent={(mode) => mode !== 'confirm' || confirm()}
    >
      {isPlace ? (
        <div className="place-form">
          <label htmlFor="new-drawing-name">{text('word.name')}</label>
          <Input
            id="new-drawing-name"
            data-focus
            value={name}
            maxLength={200}
            onFocus={(event) => event.target.select()}
            onChange={(event) => setName(event.target.value)}
            onPressEnter={(event) => !event.nativeEvent.isComposing && confirm()}
          />
          <label htmlFor="new-drawing-project">{text('noun.project')}</label>
          <Select
            id="new-drawing-project"
            value={chosen}
            onChange={setChosen}
            options={(rows ?? []).map((row) => ({ value: row.id, label: row.name }))}
          />
        </div>
      ) : (
        <>
          <Input
            data-focus
            allowClear
            aria-label={text('noun.externalReference.search')}
            placeholder={text('noun.externalReference.search')}
            value={wanted}
            onChange={(event) => setWanted(event.target.value)}
            onPressEnter={() => found.length === 1 && confirm(found[0].id)}
          />
          <div className="drawing-choice" role="listbox" aria-label={text('menu.drawings')}>
            {found.map((row) => (
              <button
                key={row.id}
                type="button"
                role="option"
                aria-selected={row.id === chosen}
                onClick={() => setChosen(row.id)}
                onDoubleClick={() => confirm(row.id)}
              >
                <span className="drawing-picture">
                  {row.thumbnailPath && <img src={pictureAddress(row.thumbnailPath)} alt="" loading="lazy" />}
                </span>
                {row.name}
              </button>
            ))}
            {rows && !found.length && <p>{text('noun.externalReference.noDrawing')}</p>}
          </div>
        </>
      )}
    </DialogFrame>
  )
}
