/*
 * Shows the signature stored for the user, lets them replace it with a picture, and hands its path
 * over as the dialog's answer. Opening asks the server for the path; change uploads a new picture,
 * makes it the signature and shows the path that comes back. Confirming copies the shown path into
 * the object that the frame already holds as its value.
 */
import { Button, Spin } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { stampEndpoints } from '#common/protocol/stamps.ts'
import { pickPicture } from '#commands/reference/placeImage.ts'
import { ApiService } from '#database/api/apiService.ts'
import { useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { fileAddress } from '../../kit/state/fileAddress.ts'
import '../libraries.css'

/** The signature of whoever is signed in. It is kept on the server, so that it is there in every drawing. */
export default function SignatureDialog({ dialog }: DialogContentProps) {
  const text = useText()
  // Undefined while the server is being asked, which keeps the spinner on; null when there is no
  // signature or the first call failed.
  const [path, setPath] = useState<string | null>()
  const [isMissing, setMissing] = useState(false)
  // The same object at every render. It is filled in place on confirm, since the frame received it
  // beforehand as its value.
  const answer = useRef<{ path?: string }>({}).current
  const { http } = ApiService.instance

  // Whatever the server refuses is told by the client.
  useEffect(() => {
    http
      .call(stampEndpoints.signature, {})
      .then(({ result }) => setPath(result?.path ?? null))
      .catch(() => setPath(null))
  }, [http])

  const change = async () => {
    const file = await pickPicture('image/png,image/svg+xml,image/webp')
    if (!file) return
    try {
      // The upload only yields an id, and the second call makes that file the signature. The path
      // is set after both, so a failure leaves the former picture on show.
      const id = await ApiService.instance.uploadImageToMinIO({ file, bucket: 'signatures' })
      const { result } = await http.call(stampEndpoints.setSignature, { query: { file_id: id } })
      setPath(result.path)
      setMissing(false)
    } catch (error) {
      console.warn('The signature was not stored', error)
    }
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.insertSignature' }}
      footer={['cancel', 'confirm']}
      width={320}
      value={answer}
      clickEvent={(mode) => {
        if (mode !== 'confirm') return true
        setMissing(!path)
        answer.path = path ?? undefined
        return Boolean(path)
      }}
    >
      <Spin spinning={path === undefined} delay={200}>
        <div className="signature">
          {path ? <img src={fileAddress(path)} alt={text('cmd.insertSignature')} /> : text('stamp.noSignature')}
        </div>
      </Spin>
      <div className="stamp-tools">
        <Button size="small" onClick={() => void change()}>
          {text('stamp.chooseSignature')}
        </Button>
      </div>
      {isMissing && (
        <div className="name-wrong" role="alert">
          {text('stamp.noSignature')}
        </div>
      )}
    </DialogFrame>
  )
}
