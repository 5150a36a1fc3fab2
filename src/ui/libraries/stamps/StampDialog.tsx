/*
 * Lists the stamps and folders of the server, lets the user manage them, and answers with the path
 * and id of the chosen stamp. The open folder decides what is listed: open switches it and empties
 * the list, and the effect then loads the new one. Adding, renaming and deleting a stamp, as well
 * as adding a folder, run through change, which loads the list again afterwards. Deleting a folder
 * goes its own way, because the dialog has to leave that folder.
 */
import { Button, Spin } from 'antd'
import { useCallback, useEffect, useRef, useState } from 'react'
import { ask } from '#common/program/notify.ts'
import { type Stamp, stampEndpoints } from '#common/protocol/stamps.ts'
import { pickPicture } from '#commands/reference/placeImage.ts'
import { ApiService } from '#database/api/apiService.ts'
import { useKit, useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { fileAddress } from '../../kit/state/fileAddress.ts'
import { Icon } from '../../kit/fields/Icon.tsx'
import '../libraries.css'

/**
 * Looked up at each call instead of being kept from the moment the module loads.
 */
const http = () => ApiService.instance.http

/** The official stamps of the server, of which one is put into the drawing. */
export default function StampDialog({ dialog }: DialogContentProps) {
  const text = useText()
  const { dialogs } = useKit()
  // Undefined means that a list is on its way and turns the spinner on; an empty list shows the
  // text that there are none.
  const [stamps, setStamps] = useState<readonly Stamp[]>()
  // Never a folder, since a click on one opens it. A reload of the same list keeps the choice;
  // open and remove clear it.
  const [chosen, setChosen] = useState<Stamp>()
  /** The one that is open. */
  const [folder, setFolder] = useState<Stamp>()
  const [isMissing, setMissing] = useState(false)
  // Stays the same object at every render, so that what confirm writes into it reaches the frame.
  const answer = useRef<{ path?: string; stampId?: string }>({}).current

  // Whatever the server refuses is told by the client.
  const load = useCallback(async () => {
    // Inside a folder only its content is asked for; at the top the list is requested sorted by
    // name.
    const asked = folder
      ? http().call(stampEndpoints.stampsInFolder, { path: { id: folder.id } })
      : http().call(stampEndpoints.stamps, { query: { sort_by: 'name' } })
    // A failed call counts as an empty list, because undefined would leave the spinner turning.
    await asked.then(({ result }) => setStamps(result)).catch(() => setStamps([]))
  }, [folder])
  // load changes only with the folder, so this runs at the start and after a switch of folders.
  // void hides the promise from React, which expects a cleanup function or nothing.
  useEffect(() => void load(), [load])
  // Without an argument it leads back to the top. The choice is dropped too, so that a stamp of
  // the list just left can't be confirmed.
  const open = (next?: Stamp) => {
    setStamps(undefined)
    setChosen(undefined)
    setFolder(next)
  }
  // Takes a request that has already been started. A failure is only logged, and the list is
  // loaded again either way, so it shows what the server holds.
  const change = async (work: Promise<unknown>) => {
    await work.catch((error) => console.warn('The stamps stay as they are', error))
    await load()
  }

  const add = async () => {
    const file = await pickPicture('image/svg+xml')
    if (!file) return
    const save = (name: string) => {
      const form = new FormData()
      form.set('file', file)
      form.set('name', name)
      if (folder) form.set('parent_id', folder.id)
      return http().request(stampEndpoints.importStamp.method, stampEndpoints.importStamp.path, form)
    }
    // The file name without its ending is the proposal: "Seal.SVG" becomes "Seal". Nothing is sent
    // before the name dialog saves.
    dialogs.showDialog('name-dialog', {
      titleIntlId: 'stamp.add',
      name: file.name.replace(/\.svg$/i, ''),
      onSave: (name) => void change(save(name)),
    })
  }
  // Only the names of folders count as taken, so a folder may be called like a stamp. The list,
  // and with it taken, is undefined while loading.
  const addFolder = () =>
    dialogs.showDialog('name-dialog', {
      titleIntlId: 'symbolLibrary.newFolder',
      taken: stamps?.filter(({ isFolder }) => isFolder).map(({ name }) => name),
      onSave: (name) => void change(http().call(stampEndpoints.addStampFolder, { body: { name } })),
    })
  const rename = ({ id, name }: Stamp) =>
    dialogs.showDialog('name-dialog', {
      titleIntlId: 'word.rename',
      name,
      // Here text is the new name and hides the function that looks up messages.
      onSave: (text) => void change(http().call(stampEndpoints.renameStamp, { query: { stamp_id: id, text } })),
    })
  const remove = async ({ id, name }: Stamp) => {
    // Any answer other than the delete button leaves the stamp alone.
    if ((await ask('stamp.askDelete', ['word.delete', 'noun.dialog.cancel'], { name })) !== 'word.delete') return
    setChosen(undefined)
    await change(http().call(stampEndpoints.deleteStamp, { query: { stamp_ids: id } }))
  }
  // Doesn't use change, which would swallow a failure and then reload the deleted folder. open
  // runs only after success; otherwise the folder stays open.
  const removeFolder = async ({ id, name }: Stamp) => {
    if ((await ask('stamp.askDeleteFolder', ['word.delete', 'noun.dialog.cancel'], { name })) !== 'word.delete') return
    try {
      await http().call(stampEndpoints.deleteStamp, { query: { folder_ids: id } })
      open()
    } catch (error) {
      console.warn('The folder was not deleted', error)
    }
  }
  const confirm = (): boolean => {
    // Shows the alert when nothing is chosen and removes it otherwise; the false below refuses the
    // confirmation.
    setMissing(!chosen)
    if (!chosen) return false
    Object.assign(answer, { path: chosen.path, stampId: chosen.id })
    return true
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.insertOfficialStamp' }}
      footer={['cancel', 'confirm']}
      width={420}
      value={answer}
      clickEvent={(mode) => mode !== 'confirm' || confirm()}
    >
      {folder && (
        <div className="stamp-tools">
          <Button size="small" onClick={() => open()}>
            {text('stamp.all')}
          </Button>
          <strong>{folder.name}</strong>
          {folder.isOwn && (
            <Button
              size="small"
              danger
              aria-label={text('stamp.deleteFolder')}
              title={text('stamp.deleteFolder')}
              icon={<Icon name="destroy" size={16} />}
              onClick={() => void removeFolder(folder)}
            />
          )}
        </div>
      )}
      <Spin spinning={!stamps} delay={200}>
        {stamps?.length === 0 && <p className="symbol-none">{text('stamp.none')}</p>}
        <div className="symbol-cards stamps" role="listbox" aria-label={text('cmd.insertOfficialStamp')}>
          {stamps?.map((stamp) => (
            <button
              key={stamp.id}
              type="button"
              role="option"
              aria-selected={stamp.id === chosen?.id}
              title={stamp.name}
              onClick={() => {
                // Returning here keeps folders out of the choice, so confirm always has a single
                // stamp to hand over.
                if (stamp.isFolder) {
                  open(stamp)
                  return
                }
                setChosen(stamp)
                setMissing(false)
              }}
            >
              {stamp.isFolder ? <Icon name="newFolder" size={24} /> : <img src={fileAddress(stamp.path)} alt="" />}
              <span>{stamp.name}</span>
            </button>
          ))}
        </div>
      </Spin>
      <div className="stamp-tools">
        <Button size="small" onClick={() => void add()}>
          {text('stamp.add')}
        </Button>
        {!folder && (
          <Button size="small" onClick={addFolder}>
            {text('symbolLibrary.newFolder')}
          </Button>
        )}
        {chosen?.isOwn && (
          <>
            <Button size="small" onClick={() => rename(chosen)}>
              {text('word.rename')}
            </Button>
            <Button size="small" danger icon={<Icon name="destroy" size={16} />} onClick={() => void remove(chosen)}>
              {text('word.delete')}
            </Button>
          </>
        )}
      </div>
      {isMissing && (
        <div className="name-wrong" role="alert">
          {text('stamp.missing')}
        </div>
      )}
    </DialogFrame>
  )
}
