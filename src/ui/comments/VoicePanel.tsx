/*
 * Holds one recording until the user places it, then stores it and answers the dialog. The record
 * button fills the state, the player lets it be heard, and the confirm button stores it. Recording
 * again replaces the earlier voice.
 */
import { Button } from 'antd'
import { useState } from 'react'
import { useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import './comments.css'
import { type Attachment, store } from './files.ts'
import { RecordButton } from './RecordButton.tsx'
import { VoicePlayer } from './VoicePlayer.tsx'

/** Records a voice for a place in the drawing. It answers once the server has the recording. */
export default function VoicePanel({ dialog }: DialogContentProps) {
  const text = useText()
  // Undefined until something is recorded, which keeps the confirm button disabled. The player is
  // keyed by the address, so a new recording starts with a fresh player.
  const [voice, setVoice] = useState<Attachment>()
  const [isBusy, setBusy] = useState(false)
  const take = async () => {
    if (!voice) return
    setBusy(true)
    try {
      const { path: url, duration } = await store(voice)
      // The stored path goes out as url, and before the panel closes.
      dialog.emit('confirm', { url, duration })
      dialog.close()
    } catch (error) {
      // The user has been told, and can send it again.
      console.warn('A recording was not stored', error)
      // Only a failure ends the busy state; after success the panel closes, and the button can't
      // send twice.
      setBusy(false)
    }
  }
  return (
    <DraggablePanel dialog={dialog} title={text('cmd.comment.voice')} left={320} top={100} width={264}>
      <div className="comment-tools">
        <RecordButton
          onRecorded={({ blob, duration }) =>
            setVoice({ kind: 'voice', blob, duration, address: URL.createObjectURL(blob), name: '' })
          }
        />
        {voice && <VoicePlayer key={voice.address} address={voice.address} duration={voice.duration} />}
        <Button size="small" type="primary" disabled={!voice} loading={isBusy} onClick={() => void take()}>
          {text('comment.place')}
        </Button>
      </div>
    </DraggablePanel>
  )
}
