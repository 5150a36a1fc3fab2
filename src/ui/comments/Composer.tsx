/*
 * Edits one draft of text items and attachments, and hands it to its owner for sending. The draft
 * lives twice: in React state for rendering, and in the store's map under the draft key, where it
 * outlasts the component. Asynchronous steps read the map, since their closures may hold an older
 * draft. Sending first stores the files, then calls onSend, and empties the editor while the
 * answer is awaited. If that fails, the old content is put back in front of whatever was written
 * meanwhile.
 */
import { Button } from 'antd'
import { useLayoutEffect, useRef, useState } from 'react'
import { tell, UserError } from '#common/program/notify.ts'
import type { CommentItem } from '#common/protocol/comments.ts'
import { pickPicture } from '#commands/reference/placeImage.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { CommentEditor, type EditorHandle } from './CommentEditor.tsx'
import type { CommentStore, Draft } from './commentStore.ts'
import { type Attachment, itemOfFile, store as storeFile } from './files.ts'
import { RecordButton } from './RecordButton.tsx'
import { VoicePlayer } from './VoicePlayer.tsx'

interface Props {
  store: CommentStore
  /** What was written here and not sent is still there when it is shown again. */
  draftKey: string
  placeholder: string
  hasFocus?: boolean
  /** True when it is stored; without an answer the text stays until somebody takes the composer away. */
  onSend(items: CommentItem[]): Promise<boolean> | undefined
}

/** Writes a comment or an answer: texts, mentions, a voice, pictures. */
export function Composer({ store, draftKey, placeholder, hasFocus, onSend }: Props) {
  const text = useText()
  const editor = useRef<EditorHandle>(null)
  // Read once, on mounting. Another draft key needs a new mount, or the old draft would be shown
  // and saved under the new key.
  const [draft, setDraft] = useState<Draft>(() => store.drafts.get(draftKey) ?? { items: [], files: [] })
  const [isBusy, setBusy] = useState(false)
  const { files } = draft
  const isEmpty = !draft.items.length && !files.length

  // Merges into the draft in the map rather than the rendered one. Text typed while the picture
  // dialog is open would otherwise be lost when the picture is attached.
  const change = (next: Partial<Draft>) => {
    const whole = { ...(store.drafts.get(draftKey) ?? draft), ...next }
    store.drafts.set(draftKey, whole)
    setDraft(whole)
  }
  const attach = (file: Attachment) => change({ files: [...(store.drafts.get(draftKey)?.files ?? files), file] })
  const remove = (file: Attachment) => {
    // The address is an object URL, which holds the blob in memory until it is revoked.
    URL.revokeObjectURL(file.address)
    change({ files: files.filter((one) => one !== file) })
  }

  // A layout effect, so that the editor has the focus before the first paint.
  useLayoutEffect(() => {
    if (!hasFocus) return
    const focus = () => editor.current?.focus()
    focus()
    // The click that brought it takes the keyboard away again, and the first letters may come before the next frame.
    const first = new AbortController()
    const frame = requestAnimationFrame(() => {
      first.abort()
      focus()
    })
    const take = (event: KeyboardEvent) => {
      if (editor.current?.hasFocus) return
      // The key is kept from handlers further down, such as shortcuts. Its default isn't
      // prevented, so the letter lands in the editor that gets the focus here.
      event.stopPropagation()
      focus()
    }
    window.addEventListener('keydown', take, { capture: true, signal: first.signal })
    return () => {
      first.abort()
      cancelAnimationFrame(frame)
    }
  }, [hasFocus])

  const addPicture = async () => {
    const file = await pickPicture()
    if (file) attach({ kind: 'image', blob: file, address: URL.createObjectURL(file), name: file.name })
  }
  // Returns nothing, so a rejected send that passes through it looks the same to the caller as an
  // answer of false.
  const explain = (error: unknown) => {
    console.warn('A comment was not stored', error)
    const { messageId, values } = error instanceof UserError ? error : new UserError('tips.comment.notSent')
    tell(messageId, values, 'error')
  }
  const send = async () => {
    // The editor can ask to send as well, so the button's disabled and loading states aren't
    // enough to stop a second or an empty send.
    if (isBusy || isEmpty) return
    setBusy(true)
    try {
      // One failure rejects them all before the draft is touched, so text and attachments are
      // still there for another try.
      const stored = await Promise.all(files.map(storeFile))
      change({ files: stored })
      // Read again, because the text may have been edited while the files were being stored.
      const { items } = store.drafts.get(draftKey) ?? draft
      const answer = onSend([...items, ...stored.map(itemOfFile)])
      // The owner gives no result to wait for, so nothing is emptied; finally still ends the busy
      // state.
      if (!answer) return
      // What is written from now on is the next one.
      const emptied = { items: [], files: [] }
      editor.current?.replace([])
      // Must happen before the wait below: what is typed during it then goes into an empty draft
      // and can be told apart from what was sent.
      store.drafts.set(draftKey, emptied)
      setDraft(emptied)
      if (await answer.catch(explain)) return
      const { items: next, files: more } = store.drafts.get(draftKey) ?? emptied
      // If "one" fails while "two" is being typed, the editor gets "one", a line break, "two".
      // With nothing new typed, the sent items come back as they were.
      const whole = next.length ? [...items, '\n', ...next] : items
      editor.current?.replace(whole)
      change({ items: whole, files: [...stored, ...more] })
    } catch (error) {
      explain(error)
    } finally {
      setBusy(false)
    }
  }

  return (
    <div className="comment-composer">
      <CommentEditor
        ref={editor}
        first={draft.items}
        members={store.state.members}
        placeholder={placeholder}
        onChange={(items) => change({ items })}
        onSend={() => void send()}
      />
      {files.length > 0 && (
        <ul className="comment-files">
          {files.map((file) => (
            <li key={file.address}>
              {file.kind === 'voice' ? (
                <VoicePlayer address={file.address} duration={file.duration} />
              ) : (
                <img src={file.address} alt={file.name} title={file.name} />
              )}
              <button type="button" aria-label={text('word.delete')} onClick={() => remove(file)}>
                <Icon name="close" size={16} />
              </button>
            </li>
          ))}
        </ul>
      )}
      <div className="comment-tools">
        <button
          type="button"
          className="tool"
          aria-label={text('comment.mention')}
          title={text('comment.mention')}
          onClick={() => editor.current?.mention()}
        >
          @
        </button>
        <button
          type="button"
          className="tool"
          aria-label={text('cmd.comment.image')}
          title={text('cmd.comment.image')}
          onClick={() => void addPicture()}
        >
          <Icon name="commentImage" size={16} />
        </button>
        <RecordButton
          onRecorded={({ blob, duration }) =>
            attach({ kind: 'voice', blob, duration, address: URL.createObjectURL(blob), name: '' })
          }
        />
        <Button size="small" type="primary" loading={isBusy} disabled={isEmpty} onClick={() => void send()}>
          {text('comment.send')}
        </Button>
      </div>
    </div>
  )
}
