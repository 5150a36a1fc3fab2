/*
 * Asks for the name, remark, type, library and folder of a new device and stores it in the symbol
 * library. The folders are read anew whenever the library or the major changes, and saving is
 * refused until they are there. On confirming, the input is checked, the record is built and
 * measured, the folder is found or made, and only then is the device sent. Whatever goes wrong
 * ends up in `wrong`, which is shown below the fields while the dialog stays open.
 */
import { Button, Input, Select } from 'antd'
import { useEffect, useMemo, useRef, useState } from 'react'
import { tell, UserError } from '#common/program/notify.ts'
import { shownName } from '#common/storedNames.ts'
import { DbUser, UserIdentify } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import {
  deepFindNode,
  type FolderNode,
  getReqParam,
  getRootFolder,
  getSubFolder,
  type Major,
  SymbolSourceType,
} from '#database/library/symbolLibrary.ts'
import type { Point } from '#geometry/base/types.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame, pressMain } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { TreeListSelect } from '#ui/kit/fields/TreeListSelect.tsx'
import { deviceRecord, withConnections } from './deviceRecord.ts'
import { type DeviceKind, deviceTypes, OTHER_DEVICES } from './majors.ts'
import './makeDevice.css'

export interface MakeDeviceInputs {
  drawing: DbDrawing
  /** What the device shows, about its origin. */
  shapes: DbEntity[]
  major: Major
  /**
   * If given, their names replace the usual types of the major, and the chosen kind can fix the
   * folder, convert the shapes and allow connections.
   */
  kinds?: readonly DeviceKind[]
  /** Where others are joined to it. */
  connections?: readonly Point[]
  /** What was typed before. The dialog hands this over when it closes so that connections can be picked. */
  words?: DeviceWords
}

/**
 * Makes a round trip: `dialog.close` hands it out, and it comes back as `words` when the dialog is
 * opened again. The folder isn't part of it, so that choice starts afresh.
 */
export interface DeviceWords {
  name?: string
  remark?: string
  type?: string
  source?: SymbolSourceType
}

/**
 * Adds the inputs of this dialog to the shared interface by declaration merging; nothing of it
 * exists at run time.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    makeDevice: MakeDeviceInputs
  }
}

/** Stands for a folder that is made together with the device. */
const NEW = 'new'
const PICTURE = { width: 320, height: 160 }
/** What the server takes at once. */
const MOST_BYTES = 1_000_000

interface TreeItem {
  value: string
  title: string
  isLeaf: boolean
  children?: TreeItem[]
}
/**
 * `children` is left out until the subfolders have been requested. The tree takes a node that has
 * no children and is no leaf as one still to be loaded; an empty list would say that there is
 * nothing.
 */
const treeItem = ({ id, label, hasSubFolders, hasRequested, children }: FolderNode): TreeItem => ({
  value: id,
  title: shownName(label),
  isLeaf: !hasSubFolders,
  ...(hasRequested && { children: children.map(treeItem) }),
})

const { personal, enterprise } = SymbolSourceType
const libraries = [
  { value: personal, message: 'makeDevice.mine' },
  { value: enterprise, message: 'makeDevice.shared' },
]

/** Name, description and folder of a new device in one's own library, or in that of the organisation. */
export default function MakeDeviceDialog({
  dialog,
  drawing,
  shapes,
  major,
  kinds,
  connections = [],
  words = {},
}: DialogContentProps<MakeDeviceInputs>) {
  const text = useText()
  const [name, setName] = useState(words.name ?? '')
  const [remark, setRemark] = useState(words.remark ?? '')
  // May be undefined for a major without types. The type field is then hidden, and `save` leaves
  // the type out.
  const types = kinds?.map((one) => one.name) ?? deviceTypes[major]
  const [type, setType] = useState(words.type ?? OTHER_DEVICES)
  // Undefined if no kinds were given or the type isn't among them. Then the shapes are stored as
  // they are, without connections, and the folder is chosen by hand.
  const kind = kinds?.find((one) => one.name === type)
  const [source, setSource] = useState<SymbolSourceType>(words.source ?? personal)
  // Undefined means that the list is being read or couldn't be read; an empty list means that the
  // library has no folders yet.
  const [folders, setFolders] = useState<readonly FolderNode[]>()
  const [folder, setFolder] = useState<string>()
  const [newFolder, setNewFolder] = useState(() => text('makeDevice.ownFolder'))
  const [wrong, setWrong] = useState<{ id: string; values?: UserError['values'] }>()
  const picture = useMemo(() => drawPreview(drawing, shapes, PICTURE), [drawing, shapes])

  /** Which library the list is of. */
  const asked = useRef<SymbolSourceType>(undefined)
  const load = async () => {
    setWrong(undefined)
    setFolders(undefined)
    // Kept in a ref because a request that is still running must see the latest value, while
    // `source` is fixed for each call.
    asked.current = source
    try {
      const own = await getRootFolder(source, major)
      // Drops a late answer. If somebody switches from `personal` to `enterprise` during the first
      // request, `asked` holds `enterprise` while this call still has `personal`, and its folders
      // must not replace the others.
      if (asked.current !== source) return
      setFolders(own)
      // Without any folder the entry for a new one is chosen, so that there is always something to
      // save into.
      setFolder(own[0]?.id ?? NEW)
    } catch (error) {
      if (asked.current !== source) return
      console.warn('The folders could not be read', error)
      setWrong({ id: 'symbolLibrary.failed' })
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each library
  useEffect(() => void load(), [major, source])

  /** A folder that was made for a device that is then refused is there the next time. */
  const folderId = async (): Promise<string> => {
    // A folder that the kind fixes is looked up by its label, whatever is chosen in the tree. If
    // it isn't found among the loaded folders, it is made below under that same name.
    const known = kind?.folder ? folders?.find(({ label }) => label === kind.folder)?.id : folder
    if (known && known !== NEW) return known
    // Takes `isStd` out, so that only the remaining parameters go into the request for the new
    // folder.
    const { isStd: _isStd, ...owner } = getReqParam(source, major)
    const name = kind?.folder ?? newFolder.trim()
    const [made] = await ApiService.instance.createFolder({ ...owner, name })
    // Read again so that the new folder is in the list and can be shown as the chosen one.
    const own = await getRootFolder(source, major)
    setFolders(own)
    setFolder(made.id)
    return made.id
  }
  // Runs only for the confirm button, as `clickEvent` answers true for the others. False means
  // that nothing was stored and that `wrong` holds the reason.
  const save = async (): Promise<boolean> => {
    const wanted = name.trim()
    if (!wanted || !folders || !folder || (!kind?.folder && folder === NEW && !newFolder.trim())) {
      // Tells two cases apart: with a name but without folders the library is to blame, while a
      // missing name, or a new folder without one, gives the message about empty names.
      setWrong({ id: wanted && !(folders && folder) ? 'symbolLibrary.failed' : 'tips.name.empty' })
      return false
    }
    // The name also serves as the description; what was typed in the description field goes into
    // `remark`.
    const said = { name: wanted, description: wanted, remark: remark.trim(), ...(types && { type }) }
    // `make` may return other shapes and further fields for the record. Without it the shapes stay
    // as they are and `more` is empty.
    const { shapes: parts, ...more } = kind?.make?.(shapes) ?? { shapes }
    const places = kind?.hasConnections ? connections : []
    // Later entries win: what the user typed overrides the fields of the kind, and these override
    // the record.
    const data = { ...withConnections(deviceRecord(parts, drawing), places), ...more, ...said }
    // A Blob measures bytes in UTF-8, not characters: a Chinese character usually counts three, so
    // the length of the string would be too low.
    if (new Blob([JSON.stringify(data)]).size > MOST_BYTES) {
      setWrong({ id: 'makeDevice.tooLarge' })
      return false
    }
    try {
      // Comes after the checks of input and size, so that no folder is made for a device that is
      // refused here anyway.
      const parent = await folderId()
      await ApiService.instance.deviceIntoLib({ major, data: JSON.stringify({ ...data, parent }) })
    } catch (error) {
      if (!(error instanceof UserError)) console.warn('The device could not be stored', error)
      // A `UserError` brings its own message. Other errors are logged, and the user sees a general
      // one.
      setWrong(error instanceof UserError ? { id: error.messageId, values: error.values } : { id: 'makeDevice.failed' })
      return false
    }
    tell('makeDevice.done', { name: wanted }, 'success')
    return true
  }

  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.makeDevice' }}
      footer={['cancel', 'confirm']}
      width={368}
      clickEvent={(mode) => mode !== 'confirm' || save()}
    >
      <div className="make-device-picture">{picture && <img src={picture} alt={text('makeDevice.picture')} />}</div>
      <div className="param-fields">
        <div>
          <label htmlFor="device-name">{text('word.name')}</label>
          <Input
            id="device-name"
            data-focus
            maxLength={250}
            value={name}
            onChange={(event) => setName(event.target.value)}
            onPressEnter={pressMain}
          />
        </div>
        <div>
          <label htmlFor="device-remark">{text('makeDevice.description')}</label>
          <Input
            id="device-remark"
            maxLength={1000}
            value={remark}
            onChange={(event) => setRemark(event.target.value)}
            onPressEnter={pressMain}
          />
        </div>
        {types && (
          <div>
            <label htmlFor="device-type">{text('word.type')}</label>
            <Select
              id="device-type"
              listHeight={400}
              value={type}
              options={types.map((value) => ({ value, label: shownName(value) }))}
              onChange={setType}
            />
          </div>
        )}
        {kind?.hasConnections && (
          <div>
            <label htmlFor="device-connections">{text('makeDevice.connections')}</label>
            <Button
              id="device-connections"
              size="small"
              onClick={() => dialog.close({ name, remark, type, source } satisfies DeviceWords)}
            >
              {text('makeDevice.pickConnections', { count: connections.length })}
            </Button>
          </div>
        )}
        {/* What everybody here sees is looked after by one. */}
        {DbUser.instance.identify === UserIdentify.admin && (
          <div>
            <label htmlFor="device-library">{text('makeDevice.library')}</label>
            <Select
              id="device-library"
              value={source}
              options={libraries.map(({ value, message }) => ({ value, label: text(message) }))}
              onChange={setSource}
            />
          </div>
        )}
        {!kind?.folder && (
          <div>
            <label htmlFor="device-folder">{text('symbolLibrary.folder')}</label>
            <TreeListSelect
              id="device-folder"
              loading={!folders && !wrong}
              disabled={!folders}
              value={folder}
              treeData={[
                ...(folders ?? []).map(treeItem),
                { value: NEW, title: text('makeDevice.newFolder'), isLeaf: true },
              ]}
              loadData={async ({ value }) => {
                const node = deepFindNode(folders ?? [], String(value))
                // A node that was already asked for isn't read twice.
                if (!node || node.hasRequested) return
                await getSubFolder(node, major)
                // The subfolders are entered in the node itself, which React can't notice. The new
                // array around the same nodes makes it render the tree again.
                setFolders((known) => [...(known ?? [])])
              }}
              onChange={setFolder}
            />
          </div>
        )}
        {!kind?.folder && folder === NEW && (
          <div>
            <label htmlFor="device-new-folder">{text('makeDevice.folderName')}</label>
            <Input
              id="device-new-folder"
              maxLength={250}
              value={newFolder}
              onChange={(event) => setNewFolder(event.target.value)}
              onPressEnter={pressMain}
            />
          </div>
        )}
      </div>
      {wrong && (
        <div className="name-wrong" role="alert">
          {text(wrong.id, wrong.values as Record<string, string>)}{' '}
          {!folders && (
            <Button size="small" onClick={() => void load()}>
              {text('noun.retry')}
            </Button>
          )}
        </div>
      )}
    </DialogFrame>
  )
}
