import { Button, Input, Select, TreeSelect } from 'antd'
import { useEffect, useMemo, useState } from 'react'
import { tell, UserError } from '#common/program/notify.ts'
import { shownName } from '#common/storedNames.ts'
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
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { deviceRecord } from './deviceRecord.ts'
import { type DeviceKind, deviceTypes, OTHER_DEVICES } from './majors.ts'
import './makeDevice.css'

export interface MakeDeviceInputs {
  drawing: DbDrawing
  /** What the device shows, about its origin. */
  shapes: DbEntity[]
  major: Major
  kinds?: readonly DeviceKind[]
}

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
const treeItem = ({ id, label, hasSubFolders, hasRequested, children }: FolderNode): TreeItem => ({
  value: id,
  title: shownName(label),
  isLeaf: !hasSubFolders,
  ...(hasRequested && { children: children.map(treeItem) }),
})

/** Name, description and folder of a new device in one's own library. */
export default function MakeDeviceDialog({
  dialog,
  drawing,
  shapes,
  major,
  kinds,
}: DialogContentProps<MakeDeviceInputs>) {
  const text = useText()
  const [name, setName] = useState('')
  const [remark, setRemark] = useState('')
  const types = kinds?.map((one) => one.name) ?? deviceTypes[major]
  const [type, setType] = useState(OTHER_DEVICES)
  const kind = kinds?.find((one) => one.name === type)
  const [folders, setFolders] = useState<readonly FolderNode[]>()
  const [folder, setFolder] = useState<string>()
  const [newFolder, setNewFolder] = useState(() => text('makeDevice.ownFolder'))
  const [wrong, setWrong] = useState<{ id: string; values?: UserError['values'] }>()
  const picture = useMemo(() => drawPreview(drawing, shapes, PICTURE), [drawing, shapes])

  const load = async () => {
    setWrong(undefined)
    try {
      const own = await getRootFolder(SymbolSourceType.personal, major)
      setFolders(own)
      setFolder((known) => known ?? own[0]?.id ?? NEW)
    } catch (error) {
      console.warn('The folders could not be read', error)
      setWrong({ id: 'symbolLibrary.failed' })
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each discipline
  useEffect(() => void load(), [major])

  /** A folder that was made for a device that is then refused is there the next time. */
  const folderId = async (): Promise<string> => {
    const known = kind?.folder ? folders?.find(({ label }) => label === kind.folder)?.id : folder
    if (known && known !== NEW) return known
    const { userId } = getReqParam(SymbolSourceType.personal, major)
    const name = kind?.folder ?? newFolder.trim()
    const [made] = await ApiService.instance.createFolder({ major, name, userId })
    const own = await getRootFolder(SymbolSourceType.personal, major)
    setFolders(own)
    setFolder(made.id)
    return made.id
  }
  const save = async (): Promise<boolean> => {
    const wanted = name.trim()
    if (!wanted || !folder || (!kind?.folder && folder === NEW && !newFolder.trim())) {
      setWrong({ id: wanted && !folder ? 'symbolLibrary.failed' : 'tips.name.empty' })
      return false
    }
    const words = { name: wanted, description: wanted, remark: remark.trim(), ...(types && { type }) }
    const { shapes: parts, ...more } = kind?.make?.(shapes) ?? { shapes }
    const data = { ...deviceRecord(parts, drawing), ...more, ...words }
    if (new Blob([JSON.stringify(data)]).size > MOST_BYTES) {
      setWrong({ id: 'makeDevice.tooLarge' })
      return false
    }
    try {
      const parent = await folderId()
      await ApiService.instance.deviceIntoLib({ major, data: JSON.stringify({ ...data, parent }) })
    } catch (error) {
      if (!(error instanceof UserError)) console.warn('The device could not be stored', error)
      setWrong(error instanceof UserError ? { id: error.messageId, values: error.values } : { id: 'makeDevice.failed' })
      return false
    }
    tell('makeDevice.done', { name: wanted }, 'success')
    return true
  }

  const pressEnter = async (event: { nativeEvent: { isComposing: boolean } }) => {
    if (!event.nativeEvent.isComposing && (await save())) dialog.close('confirm')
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
          <label htmlFor="device-name">{text('noun.name')}</label>
          <Input
            id="device-name"
            data-focus
            maxLength={250}
            value={name}
            onChange={(event) => setName(event.target.value)}
            onPressEnter={pressEnter}
          />
        </div>
        <div>
          <label htmlFor="device-remark">{text('makeDevice.description')}</label>
          <Input
            id="device-remark"
            maxLength={1000}
            value={remark}
            onChange={(event) => setRemark(event.target.value)}
            onPressEnter={pressEnter}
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
        {!kind?.folder && (
          <div>
            <label htmlFor="device-folder">{text('symbolLibrary.folder')}</label>
            <TreeSelect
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
                if (!node || node.hasRequested) return
                await getSubFolder(node, major)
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
              onPressEnter={pressEnter}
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
