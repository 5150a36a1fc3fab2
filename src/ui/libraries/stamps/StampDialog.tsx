import { Button, Spin } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { ask } from '#common/notify.ts'
import { type Stamp, stampEndpoints } from '#common/protocol/stamps.ts'
import { pickPicture } from '#commands/reference/placeImage.ts'
import { ApiService } from '#database/api/apiService.ts'
import { useKit, useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/DialogHost.tsx'
import { fileAddress } from '../../kit/fileAddress.ts'
import { Icon } from '../../kit/Icon.tsx'
import '../libraries.css'

const http = () => ApiService.instance.http

/** The official stamps of the server, of which one is put into the drawing. */
export default function StampDialog({ dialog }: DialogContentProps) {
  const text = useText()
  const { dialogs } = useKit()
  const [stamps, setStamps] = useState<readonly Stamp[]>()
  const [chosen, setChosen] = useState<Stamp>()
  const [isMissing, setMissing] = useState(false)
  const answer = useRef<{ path?: string; stampId?: string }>({}).current

  // Whatever the server refuses is told by the client.
  const load = () =>
    http()
      .call(stampEndpoints.stamps, { query: { sort_by: 'name' } })
      .then(({ result }) => setStamps(result))
      .catch(() => setStamps([]))
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when it opens
  useEffect(() => void load(), [])

  const add = async () => {
    const file = await pickPicture('image/svg+xml')
    if (!file) return
    const save = async (name: string) => {
      const form = new FormData()
      form.set('file', file)
      form.set('name', name)
      await http().request(stampEndpoints.importStamp.method, stampEndpoints.importStamp.path, form)
      await load()
    }
    dialogs.showDialog('name-dialog', {
      titleIntlId: 'stamp.add',
      name: file.name.replace(/\.svg$/i, ''),
      onSave: (name) => void save(name).catch((error) => console.warn('The stamp was not stored', error)),
    })
  }
  const remove = async (stamp: Stamp) => {
    const answer = await ask('stamp.askDelete', ['noun.delete', 'noun.dialog.cancel'], { name: stamp.name })
    if (answer !== 'noun.delete') return
    await http()
      .call(stampEndpoints.deleteStamp, { query: { stamp_ids: stamp.id } })
      .catch((error) => console.warn('The stamp was not deleted', error))
    await load()
  }
  const confirm = (): boolean => {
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
                setChosen(stamp)
                setMissing(false)
              }}
            >
              <img src={fileAddress(stamp.path)} alt="" />
              <span>{stamp.name}</span>
            </button>
          ))}
        </div>
      </Spin>
      <div className="stamp-tools">
        <Button size="small" onClick={() => void add()}>
          {text('stamp.add')}
        </Button>
        {chosen?.isOwn && (
          <Button size="small" danger icon={<Icon name="destroy" size={16} />} onClick={() => void remove(chosen)}>
            {text('noun.delete')}
          </Button>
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
